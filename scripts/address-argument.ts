import { EMAIL_PATTERN, normalizeEmailInput } from '../src/account/email-address.ts'

/** The e-mail address that a command begins with; without one it tells how it is called. */
export function readAddress(usage: string): string {
  const email = normalizeEmailInput(process.argv[2] ?? '')
  if (EMAIL_PATTERN.test(email)) return email
  console.log(`Usage: ${usage}`)
  process.exit(1)
}
