import { Subject } from 'rxjs'
import type { PublishEvent } from '#shared'

/** Emits what happens to accounts and runs. */
export const publishEvents = new Subject<PublishEvent>()

export const emitPublishEvent = (event: PublishEvent): void => publishEvents.next(event)
