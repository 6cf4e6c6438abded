import { build, buildWorkshop } from '../scripts/build.ts'

export async function setup() {
  await Promise.all([build({ platform: 'web', folder: '.data/web' }), buildWorkshop()])
}
