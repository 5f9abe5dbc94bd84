import type { SessionEvent } from '#shared'
import { showAgent } from '../canvas/workspace/actions/openPanels'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { useAgentSettings } from '../core/agents/agentSettings'
import { ipcClient } from '../core/ipcClient'
import { translateStored } from '../core/locale'
import { endToast, toast } from '../ui'
import { shouldAutoApplyPlan } from './plans'
import { ShowButton } from './ShowButton'

const SHOWN_MS = 8000

/** The canvas of each session that was shown here, by the session's id. */
const canvases = new Map<string, string>()
/**
 * The ids of permission requests from other canvases, so that an answer can withdraw the notice. The app itself answers
 * some of them at once.
 */
const open = new Set<string>()

export const rememberCanvas = (sessionId: string, canvasId: string): void => void canvases.set(sessionId, canvasId)

/** Shows a notice when the agent of another canvas waits for an answer, with a button that opens that canvas. */
export async function noticeElsewhere({ sessionId, event }: SessionEvent): Promise<void> {
	if (event.type === 'permission_settled') {
		if (open.delete(event.requestId)) endToast(noticeOf(canvases.get(sessionId)))
		return
	}
	const isPlan = event.type === 'canvas_plan'
	if (!isPlan && event.type !== 'permission_request') return
	const isAutonomous = useAgentSettings.getState().settings?.autoApprovePermissions === true
	if (isPlan && (event.system || shouldAutoApplyPlan(event, isAutonomous))) return
	const canvasId = isPlan ? event.canvasId : canvases.get(sessionId)
	// The canvas on screen needs no notice, because its chat shows the question once it has been read.
	if (!canvasId || canvasId === useWorkspace.getState().canvasId) return
	if (!isPlan) open.add(event.requestId)

	const manifest = await ipcClient.canvas.manifest.get.invoke().catch(() => undefined)
	const project = manifest?.projects.find(({ canvases }) => canvases.some(({ id }) => id === canvasId))
	if (!project || !(isPlan || open.has(event.requestId))) return
	const name =
		project.canvases.find(({ id }) => id === canvasId)?.name || translateStored('canvasSwitcher.defaultCanvas')
	const id = noticeOf(canvasId)
	const show = async () => {
		endToast(id)
		await ipcClient.canvas.setActive.invoke({ projectId: project.id, canvasId })
		showAgent()
	}
	toast(translateStored('agent.waits.elsewhere', { name }), 'info', {
		id,
		shownMs: SHOWN_MS,
		action: <ShowButton onClick={() => void show()} />,
	})
}

const noticeOf = (canvasId?: string): string => `agent.waits:${canvasId}`
