/*
 * Builds rows for two sets of kept pictures: photos that belong to a daily check-in, and papers of
 * past visits that were only filed. The rows hold the paths where the images are expected and
 * write no image themselves.
 */
import { LABORATORIES } from '@/dev-seed/ten-years/lab-reports'
import { type LifeCourse, startOfMonth } from '@/dev-seed/ten-years/life-course'

/** What she photographed for the check-in of a day. */
const PHOTOS: readonly [month: number, tag: string | null, caption: string | null][] = [
  [0, 'rash', '两边脸颊，鼻梁中间也有。'],
  [0.47, 'rash', '出院了，颜色浅了。'],
  [0.47, 'mouth_ulcer', null],
  [1.1, 'joint', '右手食指和中指。'],
  [2, 'rash', '几乎看不出来了。'],
  [14.6, 'custom:发白的手指', '骑车回来拍的。'],
  [27.7, 'signal:ten-years-signal-swelling', '脱袜子后过了十分钟。'],
  [28.8, 'signal:ten-years-signal-swelling', null],
  [33.8, null, '小腿外侧的瘀青。'],
  [62.2, 'rash', '额头这次也有。'],
  [62.2, 'joint', '左右对比，右边肿。'],
  [63.5, 'rash', null],
  [78.9, 'mouth_ulcer', null],
  [98.2, 'other', '打针的地方。'],
  [119.2, 'joint', '握拳握不紧。'],
]

export function photoRows(life: LifeCourse, pictures: string) {
  return PHOTOS.map(([month, tag, caption], position) => {
    // A check-in photo needs a day with a diary entry, so it moves to the first one at or after
    // its month. There has to be one that late.
    const day = life.diaryDays.find((diaryDay) => diaryDay >= startOfMonth(month))!
    const date = life.dateOf(day)
    // Numbered by place in the list, so an entry put in the middle renames all later photos and
    // their files.
    const id = `ten-years-photo-${position + 1}`
    const savedAt = `${date}T12:50:00.000Z`
    // The place also sets the minute, 10 to 24 for these 15 photos. Up to 40 would stay before the
    // time of saving.
    return {
      id,
      check_in_date: date,
      uri: `${pictures}${id}.png`,
      captured_at: `${date}T12:${10 + position}:00.000Z`,
      tag,
      caption,
      created_at: savedAt,
      updated_at: savedAt,
    }
  })
}

/** Papers of some visits that she only put by, without having them read. */
export function archiveRows(life: LifeCourse, pictures: string) {
  // Takes the visits at 4, 13, 22 and so on. Below, position counts within this selection.
  const visits = life.visits.filter((_, position) => position % 9 === 4)
  return visits.map(({ day, hospital }, position) => {
    const { hospital: name, department, doctors } = LABORATORIES[hospital]
    const id = `ten-years-archive-${life.dateOf(day)}`
    const savedAt = `${life.dateOf(day)}T12:00:00.000Z`
    return {
      id,
      image_uri: `${pictures}${id}.png`,
      archive_date: life.dateOf(day),
      source_kind: position % 4 === 3 ? 'stitched_screenshot' : null,
      hospital_name: name,
      department_name: department,
      doctor_name: position % 2 === 0 ? doctors[0]! : null,
      created_at: savedAt,
      updated_at: savedAt,
    }
  })
}
