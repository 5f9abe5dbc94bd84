import { expirePendingPermissions } from '#shared'
import { ipcClient } from '../core/ipcClient'
import { changeChat } from './chat'
import { rememberCanvas } from './noticeElsewhere'
import { showWaitingPlans } from './plans'
import { type AgentState, DEFAULT_MODEL, useAgent } from './useAgent'

interface Started {
	sessionId: string
	cliId: string
	cliName: string
	traceId?: string
	models?: string[]
	model?: string
}

/** Connects the chat with this session. */
export function bindSession(started: Started, status: AgentState['status']): void {
	const { sessionId, cliId, cliName, traceId = sessionId, models = [], model } = started
	useAgent.setState({
		session: { id: sessionId, cliId, cliName, traceId },
		status,
		startError: undefined,
		models,
		selectedModel: model ?? DEFAULT_MODEL,
		cliSkills: [],
	})
	const { canvasId } = useAgent.getState()
	if (canvasId) rememberCanvas(sessionId, canvasId)
	void readSkills(sessionId)
}

/** Reads the recipes (`SKILL.md`) that a message can call by "/name". The chat also works without them. */
async function readSkills(sessionId: string): Promise<void> {
	const cliSkills = await ipcClient.agent.listCliSkills.invoke().catch(() => [])
	if (useAgent.getState().session?.id === sessionId) useAgent.setState({ cliSkills })
}

/** Disconnects the chat from its session. After a `startError`, no agent is started until the user acts. */
export function unbindSession(startError?: string): void {
	changeChat(expirePendingPermissions)
	useAgent.setState({
		session: undefined,
		status: 'offline',
		startError,
		models: [],
		selectedModel: DEFAULT_MODEL,
		cliSkills: [],
	})
	void showWaitingPlans()
}
