// @vitest-environment jsdom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { SafeAreaInsetsContext } from 'react-native-safe-area-context'
import { afterEach, expect, test, vi } from 'vitest'
import { AiVisitDraftReviewModal } from '@/export/summary/draft-review'
import type { SummaryResponse } from '@/export/summary/summary-service'
import { alerts } from '@/platform/alerts'

afterEach(cleanup)

test('whoever has corrected the draft is asked before the way back to the options loses it', async () => {
  const response: SummaryResponse = {
    draft: {
      overview: { text: '近 3 个月有 2 条检验结果。', evidenceIds: [] },
      sections: [],
      questions: [],
      caveats: [],
    },
    evidence: { facts: [] },
    generatedBy: 'model',
  }
  const onCancel = vi.fn()
  const ask = vi.spyOn(alerts, 'show').mockResolvedValueOnce(0).mockResolvedValueOnce(1)
  render(
    <SafeAreaInsetsContext value={{ top: 0, right: 0, bottom: 0, left: 0 }}>
      <AiVisitDraftReviewModal
        response={response}
        isBusy={false}
        onCancel={onCancel}
        onConfirm={() => {}}
      />
    </SafeAreaInsetsContext>,
  )
  fireEvent.change(await screen.findByLabelText('摘要中的一条'), { target: { value: '好多了' } })
  fireEvent.click(screen.getByText('返回修改选项'))
  await vi.waitFor(() => expect(ask).toHaveBeenCalledOnce())
  expect(onCancel).not.toHaveBeenCalled()
  fireEvent.click(screen.getByText('返回修改选项'))
  await vi.waitFor(() => expect(onCancel).toHaveBeenCalledOnce())
})
