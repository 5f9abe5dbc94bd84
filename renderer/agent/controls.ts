import { changeAgentSettings } from '../core/agents/agentSettings'
import { ipcClient } from '../core/ipcClient'
import { reportUiError } from '../frame/reportUiError'
import { useAgent } from './useAgent'

const { agent } = ipcClient
const ignore = () => {}

function inSession(ask: (sessionId: string) => Promise<unknown>): void {
	const { session } = useAgent.getState()
	// One that is gone says so itself.
	if (session) ask(session.id).catch(ignore)
}

/** Asks the agent to stop what it is doing. */
export const interrupt = (): void => inSession((sessionId) => agent.cancel.invoke(sessionId))

/** Without an option the request is refused. */
export const answerPermission = (requestId: string, optionId: string | null): void =>
	inSession((sessionId) => agent.answerPermission.invoke({ sessionId, requestId, optionId }))

export function chooseModel(model: string): void {
	useAgent.setState({ selectedModel: model })
	inSession((sessionId) => agent.setModel.invoke({ sessionId, model }))
}

export function setAutoApprovePermissions(enabled: boolean): void {
	// The stored setting is for every agent. Whoever takes leave back means it also when that can't be stored.
	if (!enabled) inSession((sessionId) => agent.setAutoApprovePermissions.invoke({ sessionId, enabled }))
	store({ autoApprovePermissions: enabled })
}

export const setAutoRunChains = (autoRunChains: boolean): void => store({ autoRunChains })

const store = (change: Parameters<typeof changeAgentSettings>[0]) =>
	void changeAgentSettings(change).catch((error) => reportUiError(error, { context: 'agent.settings' }))
