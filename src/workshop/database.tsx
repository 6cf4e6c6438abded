import { useEffect, useState } from 'react'
import { driver } from '@/platform/database'
import { type DatabaseCase, databaseCases } from '@/platform/database-cases'
import { makeDatabases } from '@/platform/database-opening'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'

const databases = makeDatabases(driver, 300)

async function judge({ name, check }: DatabaseCase): Promise<{ passed: boolean; line: string }> {
  try {
    await check(databases)
    return { passed: true, line: `passed: ${name}` }
  } catch (error) {
    return { passed: false, line: `FAILED: ${name}: ${String(error)}` }
  }
}

export default function DatabaseCases() {
  const [lines, setLines] = useState<string[]>([])
  const [result, setResult] = useState('')

  useEffect(() => {
    async function runAll() {
      let passed = 0
      for (const databaseCase of databaseCases) {
        const outcome = await judge(databaseCase)
        if (outcome.passed) passed++
        setLines((before) => [...before, outcome.line])
      }
      setResult(`${passed} passed, ${databaseCases.length - passed} failed`)
    }
    void runAll()
  }, [])

  return (
    <ScrollView>
      {lines.map((line) => (
        <Text key={line}>{line}</Text>
      ))}
      <Text testID="result">{result}</Text>
    </ScrollView>
  )
}
