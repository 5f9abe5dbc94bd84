import { create } from 'zustand'
import type { CliStatus } from '#shared'
import { ipcClient } from '../ipcClient'
import { onPush } from '../pageBridge'

/** The agent tools that could be on this computer, as this page last heard of them. */
export const useAgentClis = create<{ clis: readonly CliStatus[] }>()(() => ({ clis: [] }))

const receive = (clis: readonly CliStatus[]): void => useAgentClis.setState({ clis })

export const readAgentClis = async (): Promise<void> => receive(await ipcClient.agent.clis.invoke())

export const redetectAgentClis = async (): Promise<void> => receive(await ipcClient.agent.redetectClis.invoke())

/** Hears of newer findings until the returned function is called. */
export const followAgentClis = (): (() => void) => onPush('agent:clis-updated', receive)
