import { build, buildPages } from './build.ts'

await build({ platform: 'android', folder: '.data/android' })
await buildPages()
console.log('Built .data/android, .data/web and .data/workshop')
