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

/** On which canvas each session works that was shown here. */
const canvases = new Map<string, string>()
/** Requests for leave that nobody has answered yet: some the app answers by itself. */
const open = new Set<string>()

export const rememberCanvas = (sessionId: string, canvasId: string): void => void canvases.set(sessionId, canvasId)

/** Says that the agent of a canvas waits for an answer while another one is open, and leads there. */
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
	// It is being opened.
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
