import { keyValue } from '@/platform/key-value'

const acceptedKey = 'disclaimer_accepted_v1'

/** One answer for the device, whoever signs in on it. */
export async function hasAcceptedDisclaimer(): Promise<boolean> {
  return (await keyValue.get(acceptedKey)) === 'true'
}

export async function acceptDisclaimer() {
  await keyValue.set(acceptedKey, 'true')
}
