import { createCanvas } from '@napi-rs/canvas'

/** Each of these tells something that is nobody's business. */
export const secrets = ['Camera of Ana', 'Ward 3', '2024:03:05']

/**
 * A photo of 40 x 20 pixels, red on the left and blue on the right, as a camera that was held upright writes it.
 * Some cameras write numbers from their small end.
 */
export async function cameraPhoto({ isLittleEndian = false } = {}): Promise<Uint8Array> {
  const canvas = createCanvas(40, 20)
  const context = canvas.getContext('2d')
  context.fillStyle = '#f00'
  context.fillRect(0, 0, 20, 20)
  context.fillStyle = '#00f'
  context.fillRect(20, 0, 20, 20)
  const jpeg = await canvas.encode('jpeg', 90)
  const notes = [segment(0xe1, cameraNotes(isLittleEndian)), segment(0xfe, Buffer.from('Ward 3'))]
  // Phones put a second picture, or a short film, behind the first.
  const second = Buffer.concat([jpeg.subarray(0, 2), ...notes, jpeg.subarray(2)])
  return Buffer.concat([second, second])
}

function segment(marker: number, content: Buffer): Buffer {
  return Buffer.concat([Buffer.from([0xff, marker, 0, content.length + 2]), content])
}

function cameraNotes(isLittleEndian: boolean): Buffer {
  const number = (value: number, size: number) => {
    const bytes = Buffer.alloc(size)
    if (isLittleEndian) bytes.writeUIntLE(value, 0, size)
    else bytes.writeUIntBE(value, 0, size)
    return bytes
  }
  const entry = (name: number, kind: number, count: number, value: Buffer) =>
    Buffer.concat([number(name, 2), number(kind, 2), number(count, 4), value])
  const [text, short, long] = [2, 3, 4]
  const [device = '', , date = ''] = secrets
  const taken = `${date} 10:11:12\0`
  const deviceAt = 8 + 2 + 3 * 12 + 4
  const innerAt = deviceAt + device.length + 1
  const takenAt = innerAt + 2 + 12 + 4
  return Buffer.concat([
    Buffer.from(`Exif\0\0${isLittleEndian ? 'II' : 'MM'}`),
    number(42, 2),
    number(8, 4),
    number(3, 2),
    entry(0x010f, text, device.length + 1, number(deviceAt, 4)),
    entry(0x0112, short, 1, Buffer.concat([number(6, 2), number(0, 2)])),
    entry(0x8769, long, 1, number(innerAt, 4)),
    number(0, 4),
    Buffer.from(`${device}\0`),
    number(1, 2),
    entry(0x9003, text, taken.length, number(takenAt, 4)),
    number(0, 4),
    Buffer.from(taken),
  ])
}
