import type { CliStatus } from '#shared'
import { mainQueryClient, queryOf } from '../answers'
import { ipcClient } from '../ipcClient'

/**
 * The coding agents that the app supports, and whether each is installed. The answer is never dropped from the cache,
 * because `knownAgentClis` may read it long after it was fetched.
 */
export const agentClis = { ...queryOf(ipcClient.agent.clis), gcTime: Number.POSITIVE_INFINITY }

/** The coding agents in this window's last answer. Empty before the first answer. */
export const knownAgentClis = (): CliStatus[] => mainQueryClient.getQueryData(agentClis.queryKey) ?? []
