import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { sampleReport } from '../dev-service/sample-report.ts'
import { createService } from '../dev-service/service.ts'
import { readAddress } from './address-argument.ts'

const email = readAddress('npm run paper -- you@example.org [photo.jpg]')
const photo = process.argv[3] ?? 'assets/images/icon.png'

// The service that runs reads the same file.
const service = createService()
const image = { extension: extname(photo).slice(1), content: await readFile(photo) }
const id = randomUUID()
service.putPaper(email, sampleReport(id, image))
service.close()
console.log(`${email} has a lab report to check: /report/${id}`)
