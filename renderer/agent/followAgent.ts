import { hasAgentSpoken } from '#shared'
import { openCanvasId, useWorkspace } from '../canvas/workspace/useWorkspace'
import { agentClis } from '../core/agents/agentClis'
import { readAgentSettings, useAgentSettings } from '../core/agents/agentSettings'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { onPush } from '../core/pageBridge'
import { onSettingsEnd } from '../frame/windows/settingsLeft'
import { hearAgents } from './events'
import { seekCardOf } from './plans'
import { reportSelection } from './reportSelection'
import { showAgentOf, startSession, stopSession } from './sessions'
import { useAgent } from './useAgent'

/** Keeps `useAgent` on the agent of the open canvas, until the returned function is called. */
export function followAgent(): () => void {
	/** The panel is open, and the agent settings were read. */
	let isWanted = false

	const startIfWanted = () => {
		const { canvasId, isRead, session, pending, startError, isEnded } = useAgent.getState()
		const hasTool = useAgentSettings.getState().settings?.defaultCliId !== undefined
		const isDue = isWanted && !isEnded && !startError
		if (isDue && canvasId && isRead && hasTool && !session && !pending) void startSession()
	}
	const readChoices = async () => {
		const before = choices()
		await Promise.allSettled([mainQueryClient.fetchQuery(agentClis), readAgentSettings()])
		isWanted = useWorkspace.getState().isAgentOpen
		if (before !== undefined && choices() !== before) await takeNewChoices()
		startIfWanted()
	}
	const followWorkspace = () => {
		const workspace = useWorkspace.getState()
		const canvasId = openCanvasId(workspace)
		if (canvasId !== useAgent.getState().canvasId) void showAgentOf(canvasId)
	}

	/** Called when the user may have changed the agent settings, such as when this window gets the focus again. */
	const comeBack = () => {
		if (useWorkspace.getState().isAgentOpen) void readChoices()
	}

	followWorkspace()
	window.addEventListener('focus', comeBack)
	const stops = [
		() => window.removeEventListener('focus', comeBack),
		onSettingsEnd(comeBack),
		onPush('agent:settings-changed', comeBack),
		onPush('canvas:focus-node', ({ nodeId }) => seekCardOf(nodeId)),
		() => void showAgentOf(undefined),
		ipcClient.agent.subscribe.subscribe(hearAgents),
		useAgent.subscribe(startIfWanted),
		reportSelection(),
		useWorkspace.subscribe((now, before) => {
			followWorkspace()
			if (now.isAgentOpen === before.isAgentOpen) return
			isWanted = false
			useAgent.setState({ isEnded: false })
			if (now.isAgentOpen) void readChoices()
		}),
	]
	return () => {
		for (const stop of stops) stop()
	}
}

/** The settings that the start of an agent depends on. */
function choices(): string | undefined {
	const { settings } = useAgentSettings.getState()
	return settings && JSON.stringify([settings.defaultCliId, settings.defaultModel, settings.workspaceDir])
}

/**
 * Allows another start, because it may succeed with the new settings. If the user has chosen another agent, and no
 * agent has answered in this chat yet, the running one is stopped.
 */
async function takeNewChoices(): Promise<void> {
	const { session, entries } = useAgent.getState()
	const { defaultCliId } = useAgentSettings.getState().settings ?? {}
	useAgent.setState({ startError: undefined, isEnded: false })
	if (session && defaultCliId && session.cliId !== defaultCliId && !hasAgentSpoken(entries)) await stopSession()
}
