import { Subject } from 'rxjs'
import type { PublishEvent } from '#shared'

/** What happens to accounts and runs, from the moment of subscribing. */
export const publishEvents = new Subject<PublishEvent>()

export const emitPublishEvent = (event: PublishEvent): void => publishEvents.next(event)
