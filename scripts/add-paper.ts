import { randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { extname } from 'node:path'
import { sampleReport } from '../dev-service/sample-report.ts'
import { createService } from '../dev-service/service.ts'
import { EMAIL_PATTERN, normalizeEmailInput } from '../src/account/email-address.ts'

const [address = '', photo = 'assets/images/icon.png'] = process.argv.slice(2)
const email = normalizeEmailInput(address)
if (!EMAIL_PATTERN.test(email)) {
  console.log('Usage: npm run paper -- you@example.org [photo.jpg]')
  process.exit(1)
}

// The service that runs reads the same file.
const service = createService()
const image = { extension: extname(photo).slice(1), content: await readFile(photo) }
const id = randomUUID()
service.putPaper(email, sampleReport(id, image))
service.close()
console.log(`${email} has a lab report to check: /report/${id}`)
