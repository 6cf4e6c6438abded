import { build, buildWorkshop } from '../scripts/build.ts'

export async function setup() {
  await build({ platform: 'web', folder: '.data/web' })
  await buildWorkshop()
}
