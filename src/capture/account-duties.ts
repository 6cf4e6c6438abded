import { forgetLostPhotos } from '@/capture/lost-photos'
import type { AccountDuties } from '@/store/account-duties'

/** Nothing is covered in the photos that were never sent. */
export const captureDuties: AccountDuties = { forgetUnfinished: forgetLostPhotos }
