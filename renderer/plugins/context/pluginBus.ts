import { createEventBus } from '../../canvas/host-api/eventBus'

/** What the plugins of a page tell one another. */
export const pluginBus = createEventBus<string>()
