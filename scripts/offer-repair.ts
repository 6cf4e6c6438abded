import { createService } from '../dev-service/service.ts'
import { readAddress } from './address-argument.ts'

const email = readAddress('npm run repair -- you@example.org')
// The service that runs reads the same file.
const service = createService()
service.offerRepair(email)
service.close()
console.log(
  `${email} is offered a repair of earlier lab reports. The app tells of it once it is opened or returned to.`,
)
