import type { AiTask } from '#shared'
import { queryEntry } from './answers'
import { ipcClient } from './ipcClient'

/** The provider and model that do a task now, whether the user chose them or not. `null` if no provider can do it. */
export const servingModel = queryEntry('routes.serving', (task: AiTask) =>
	ipcClient.routes.resolve.invoke(task).catch(() => null),
)
