import type { AiTask } from '#shared'
import { queryEntry } from './answers'
import { ipcClient } from './ipcClient'

/** Who is asked for a task at the moment, picked or not; null where nobody can serve it. */
export const servingModel = queryEntry('routes.serving', (task: AiTask) =>
	ipcClient.routes.resolve.invoke(task).catch(() => null),
)
