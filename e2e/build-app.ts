import { build } from '../scripts/build.ts'

export async function setup() {
  await build({ platform: 'web', folder: '.data/web' })
  await build({ platform: 'web', folder: '.data/workshop', workshop: true })
}
