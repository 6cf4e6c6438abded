/** What the person edits, beside what they began from. The store keeps only what differs between the two. */
export interface ReviewDraft<Value> {
  readonly value: Value
  readonly baseline: Value
}

export const cleanReviewDraft = <Value>(value: Value): ReviewDraft<Value> => ({
  value,
  baseline: value,
})

export const changeReviewDraft = <Value>(
  { value, baseline }: ReviewDraft<Value>,
  change: (value: Value) => Value,
): ReviewDraft<Value> => ({ value: change(value), baseline })

/** Lines in another order count as a change. */
export const reviewDraftChanged = ({ value, baseline }: ReviewDraft<unknown>) =>
  value !== baseline && !isStoredAlike(value, baseline)

/** As in storage, a missing member is the same as null. */
export const isStoredAlike = (one: unknown, other: unknown) => describe(one) === describe(other)

const describe = (value: unknown) => JSON.stringify(value, (_, member) => member ?? undefined)
