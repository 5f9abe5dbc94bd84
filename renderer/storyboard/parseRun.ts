import { create } from 'zustand'
import { reason, sceneId } from '#shared'
import { nodeById } from '../canvas/store'
import { amendNode } from '../canvas/workspace/steps'
import { ipcClient } from '../core/ipcClient'
import { mainQueryClient } from '../frame/windows/mainQueryClient'
import { cancelRun, composeRun } from '../nodes/generation/runs'
import { withData } from '../nodes/nodeFields'
import { imageUrlKind } from './markdownImages'
import type { ParsePlan } from './scriptSources'

/** What a script node's panel is set to, and how its last run went: both outlive the panel, which goes with each zoom. */
interface PanelState {
	/** Nothing: whoever the main process finds for texts. */
	model?: { providerId: string; modelId: string }
	/** Nothing until somebody has chosen. */
	append?: boolean
	/** The chapter that was picked last. */
	chapter?: number
	/** The pictures of the texts: how many are references now. */
	images?: { kept: number; skipped: number }
}

const usePanels = create<Partial<Record<string, PanelState>>>()(() => ({}))
const NOTHING: PanelState = {}
export const usePanelState = (nodeId: string): PanelState => usePanels((panels) => panels[nodeId] ?? NOTHING)
export const setPanelState = (nodeId: string, changes: PanelState): void =>
	usePanels.setState((panels) => ({ [nodeId]: { ...panels[nodeId], ...changes } }))

const cancelled = new Set<unknown>()

/** Has a screenplay read. The node holds the job until that has ended, whatever is on screen meanwhile. */
export async function parseInNode(nodeId: string, { payload, images }: ParsePlan, append: boolean): Promise<void> {
	const { model } = usePanels.getState()[nodeId] ?? NOTHING
	if (!payload) return
	setPanelState(nodeId, { images: undefined })
	await composeRun(nodeId, async (_node, _board, jobId) => {
		if (images.length > 0) await keepImages(nodeId, images, () => cancelled.has(jobId))
		if (cancelled.has(jobId)) throw new Error(reason('cancelled'))
		const { scriptId } = await ipcClient.scripts.parse.invoke({
			...payload,
			jobId,
			nodeId: 'sbb',
			...(model && { providerId: model.providerId, model: model.modelId }),
			append,
		})
		amendNode(nodeId, (node) => ({ ...node, ...withData(node, { scriptId }) }))
		// Another canvas may be open by now, with a node that shows the same script.
		void mainQueryClient.invalidateQueries()
	})
}

export async function cancelParse(nodeId: string): Promise<void> {
	// It may not have begun: the pictures come first.
	cancelled.add(nodeById(nodeId)?.data?.jobId)
	await cancelRun(nodeId)
}

/** Makes the pictures of the texts the references of the shots. */
async function keepImages(nodeId: string, images: ParsePlan['images'], isCancelled: () => boolean): Promise<void> {
	const kept: string[] = []
	for (const { url } of images) {
		if (isCancelled()) return
		if (imageUrlKind(url) === 'inline') kept.push(url)
		else {
			const imported = await ipcClient.assets.importFromUrl.invoke({ url }).catch(() => undefined)
			if (imported) kept.push(imported.assetUrl)
		}
	}
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, { extractedRefImages: kept }) }))
	setPanelState(nodeId, { images: { kept: kept.length, skipped: images.length - kept.length } })
}

/** Shows the new script, unless somebody has begun to type the next one. */
export function showParsed(nodeId: string): void {
	setPanelState(nodeId, { append: undefined })
	void mainQueryClient.invalidateQueries()
	const isTyping = document.activeElement?.closest(`[data-node-id="${CSS.escape(nodeId)}"] textarea`)
	if (isTyping) return
	amendNode(nodeId, (node) => {
		const { activeScene = sceneId(0) } = node.data ?? {}
		return { ...node, ...withData(node, { stage: 'breakdown', activeScene }) }
	})
}
