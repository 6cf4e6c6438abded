/*
 * Makes forgetting unfinished work on an account drop the kept draft.
 */
import { forgetKeptDraft } from '@/export/summary/kept-draft'
import type { AccountDuties } from '@/store/account-duties'

export const exportDuties: AccountDuties = { forgetUnfinished: forgetKeptDraft }
