import { ipcClient } from '../../app/ipcClient'
import { createNodeJobRuntime } from '../../canvas/registry/nodeJobRuntime'

/** The jobs of nodes, for plugins. */
export const nodeJobRuntime = createNodeJobRuntime(ipcClient.jobs)

/** Follows a job until it has ended; the returned function stops that. */
export const subscribeJobEvent = nodeJobRuntime.runtime.on
