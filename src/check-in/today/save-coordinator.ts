import { createQueue } from '@/store/write-queue'

/** Keeps the edits of a day, their saves and its reloads in step. */
export class TodaySaveCoordinator {
  private revision = 0
  private savedRevision = 0

  /** To be called at every edit. */
  changed() {
    this.revision += 1
  }

  /** What a save that begins now covers; to be handed to `saved` once it is stored. */
  capture() {
    return this.revision
  }

  saved(revision: number) {
    this.savedRevision = revision
  }

  hasUnsaved() {
    return this.revision !== this.savedRevision
  }

  /** Runs the task once all earlier ones have ended. A task must not wait for another one of its queue. */
  enqueue = createQueue()
}
