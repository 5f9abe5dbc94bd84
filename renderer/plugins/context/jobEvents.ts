import { createNodeJobRuntime } from '../../canvas/registry/nodeJobRuntime'
import { ipcClient } from '../../core/ipcClient'

/** The jobs of nodes, for plugins. */
export const nodeJobRuntime = createNodeJobRuntime(ipcClient.jobs)

/** Follows a job until it ends or a request for its progress fails. The returned function stops that. */
export const subscribeJobEvent = nodeJobRuntime.runtime.on
