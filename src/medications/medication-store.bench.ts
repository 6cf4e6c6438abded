import { expect, test } from 'vitest'
import { createMedication, listMedications } from '@/medications/medication-store'
import { calculateMedicationStockEstimate } from '@/medications/stock'
import { nowISO } from '@/store/ids-and-times'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

interface StoredPlan {
  times: string
  weekdays: string
  dose_amounts: string
  day_doses: string
}

test('forty plans whose stock was last counted ten years ago', async ({ bench }) => {
  const db = await openNewRecord()
  const year = Number(nowISO().slice(0, 4)) - 10
  for (let plan = 1; plan <= 40; plan += 1)
    await createMedication({
      name: `Medicine ${plan}`,
      freqMode: 'weekly',
      weekdays: [0, 1, 2, 3, 4, 5, 6],
      times: ['08:00', '14:00', '20:00'],
      dayDoses: Array(7).fill([1, 0.5, 2]),
      startDate: `${year}-01-01`,
      stock: 999,
    })
  await db.run('UPDATE medications SET stock_as_of_date = ?', [`${year}-01-01`])

  const result = await bench.compare(
    bench('list', async () => {
      await listMedications()
    }),
    bench('read', async () => {
      await db.all('SELECT * FROM medications')
    }),
    bench('read and parse', async () => {
      const plans = await db.all<StoredPlan>('SELECT * FROM medications')
      plans.map((plan) => ({
        ...plan,
        times: JSON.parse(plan.times),
        weekdays: JSON.parse(plan.weekdays),
        dose_amounts: JSON.parse(plan.dose_amounts),
        day_doses: JSON.parse(plan.day_doses),
      }))
    }),
    bench('estimate a stock for ten years', async () => {
      calculateMedicationStockEstimate({
        freqMode: 'cycle',
        weekdays: [],
        intervalDays: null,
        cycleOn: 21,
        cycleOff: 7,
        times: ['08:00'],
        doseAmounts: [0.25],
        pillsPerTime: 0.25,
        stock: 684.5,
        buyReminder: true,
        buyLeadDays: 7,
      })
    }),
    { iterations: 500, time: 0, warmupIterations: 500, warmupTime: 0 },
  )
  const listing = result.get('list').latency.min
  expect(listing / result.get('read and parse').latency.min).toBeLessThan(3)
  const estimate = result.get('estimate a stock for ten years').latency.min
  expect(estimate / result.get('read').latency.min).toBeLessThan(2)
})
