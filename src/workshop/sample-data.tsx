/*
 * Opens the record of the remembered account and lets sample sets be run into it one at a time. On
 * mount `openRecord` takes the app window, finds the account and counts what the record holds.
 * Success brings up the buttons, and a failure leaves its message with the page still closed.
 * `run` then goes from 'busy' back to 'open' around one set and reports the new counts.
 */
import { useEffect, useState } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import { readRememberedAccount } from '@/account/local-session'
import { runSampleSet, type SampleSet, sampleSets } from '@/dev-seed/sample-sets'
import { appWindow } from '@/platform/app-window'
import { listLocalLabReportsWithCounts } from '@/reports/lab-report-store'
import { setCurrentUser } from '@/store/local-db'
import { trendsApi } from '@/trends/trends-api'
// Without what it provides, no record opens.
import '@/shell/app'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/**
 * The order matters. The window is taken before anything of the account is read, and the current
 * user is set before the counting, since the calls in `describeRecord` are not told whose record
 * to read.
 */
async function openRecord() {
  await appWindow.take()
  const account = await readRememberedAccount()
  // This ends in the rejection handler of the effect: the state stays 'closed', so no set can be
  // started without an account.
  if (!account) throw new Error('Nobody is signed in to the app.')
  setCurrentUser(account.id)
  return `${account.email ?? account.id} has ${await describeRecord()}`
}

async function describeRecord() {
  const reports = await listLocalLabReportsWithCounts()
  const trends = await trendsApi.listUniversal()
  return `${reports.length} reports and ${trends.data.length} trends`
}

/** Fills the record of whoever is signed in to the app beside these pages. */
export default function SampleData() {
  // 'closed' hides the sets, 'open' lets them be pressed, and 'busy' disables them and takes away
  // the link, so that the page is not left by it halfway through a set.
  const [state, setState] = useState<'closed' | 'open' | 'busy'>('closed')
  const [message, setMessage] = useState(
    'Opening the record. If the app is open in another tab, close that one.',
  )

  useEffect(() => {
    openRecord().then(
      (description) => {
        setState('open')
        setMessage(description)
      },
      (error) => setMessage(String(error)),
    )
  }, [])

  async function run(set: SampleSet) {
    setState('busy')
    setMessage(`${set.name} …`)
    try {
      await runSampleSet(set)
      setMessage(`Done: now ${await describeRecord()}`)
    } catch (error) {
      setMessage(`${set.name} failed: ${String(error)}`)
    }
    // Placed after the `catch`, so the buttons come back after a failure too and the set can be
    // tried again.
    setState('open')
  }

  return (
    <ScrollView style={styles.page} contentContainerStyle={styles.content}>
      <Text role="heading" aria-level={1} style={T.pageTitle}>
        Sample data
      </Text>
      <Text role="status" style={styles.text}>
        {message}
      </Text>
      {state !== 'closed' &&
        sampleSets.map((set) => (
          <Pressable
            key={set.name}
            role="button"
            aria-label={set.name}
            disabled={state === 'busy'}
            onPress={() => void run(set)}
            style={({ pressed }) => [styles.set, (pressed || state === 'busy') && styles.faded]}
          >
            <Text style={styles.name}>{set.name}</Text>
            <Text style={styles.text}>{set.does}</Text>
          </Pressable>
        ))}
      {/* A whole new load: the app must read anew what it held. */}
      {state !== 'busy' && (
        <a href="/" style={link}>
          Back to the app
        </a>
      )}
    </ScrollView>
  )
}

/**
 * A plain object, because the link is a DOM element and not a React Native component.
 */
const link = { color: C.sageDeep, fontFamily: 'system-ui' }

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { gap: 16, padding: 24, maxWidth: 640, width: '100%', alignSelf: 'center' },
  set: {
    minHeight: L.touchMin,
    gap: 4,
    padding: 16,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: C.sageMist,
    backgroundColor: C.paper,
  },
  faded: { opacity: 0.5 },
  name: { ...T.bodyMed, color: C.ink },
  text: { ...T.bodySm, color: C.inkSoft },
})
