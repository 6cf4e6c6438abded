import { build } from './build.ts'

await build({ platform: 'android', folder: '.data/android' })
console.log('Built .data/android')
