import { changeAgentSettings } from '../core/agents/agentSettings'
import { ipcClient } from '../core/ipcClient'
import { reportUiError } from '../frame/reportUiError'
import { useAgent } from './useAgent'

const { agent } = ipcClient
const ignore = () => {}

function inSession(ask: (sessionId: string) => Promise<unknown>): void {
	const { session } = useAgent.getState()
	// Errors can be ignored, because the page hears by an event when a session has ended.
	if (session) ask(session.id).catch(ignore)
}

/** Asks the agent to stop what it is doing. */
export const interrupt = (): void => inSession((sessionId) => agent.cancel.invoke(sessionId))

/** Answers a permission request. `null` refuses it. */
export const answerPermission = (requestId: string, optionId: string | null): void =>
	inSession((sessionId) => agent.answerPermission.invoke({ sessionId, requestId, optionId }))

export function chooseModel(model: string): void {
	useAgent.setState({ selectedModel: model })
	inSession((sessionId) => agent.setModel.invoke({ sessionId, model }))
}

export function setAutoApprovePermissions(enabled: boolean): void {
	// Revoking the permission is also sent to the running session, so that it takes effect even if the setting can't be
	// stored.
	if (!enabled) inSession((sessionId) => agent.setAutoApprovePermissions.invoke({ sessionId, enabled }))
	store({ autoApprovePermissions: enabled })
}

export const setAutoRunChains = (autoRunChains: boolean): void => store({ autoRunChains })

const store = (change: Parameters<typeof changeAgentSettings>[0]) =>
	void changeAgentSettings(change).catch((error) => reportUiError(error, { context: 'agent.settings' }))
