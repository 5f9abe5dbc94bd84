import type { CliStatus } from '#shared'
import { mainQueryClient, queryOf } from '../answers'
import { ipcClient } from '../ipcClient'

/** The agent tools that could be on this computer. Kept for as long as one may be talked with. */
export const agentClis = { ...queryOf(ipcClient.agent.clis), gcTime: Number.POSITIVE_INFINITY }

/** As this window last heard of them. */
export const knownAgentClis = (): CliStatus[] => mainQueryClient.getQueryData(agentClis.queryKey) ?? []
