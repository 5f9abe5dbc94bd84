import { queryOf } from '../answers'
import { ipcClient } from '../ipcClient'

/** The agent tools that could be on this computer. Kept for as long as one may be talked with. */
export const agentClis = { ...queryOf(ipcClient.agent.clis), gcTime: Number.POSITIVE_INFINITY }
