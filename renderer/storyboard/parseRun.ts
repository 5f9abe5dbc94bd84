import { create } from 'zustand'
import { Failure, reason, sceneId } from '#shared'
import { nodeById } from '../canvas/store'
import { amendNode, dropSideChanges } from '../canvas/workspace/steps'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { cancelRun, runJobInNode } from '../nodes/generation/runs'
import { withData } from '../nodes/nodeFields'
import { imageUrlKind } from './markdownImages'
import { endOffers, offerUndo } from './offerUndo'
import { openProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import type { ParsePlan } from './scriptSources'
import { shownScene } from './shownScene'

export type ForeseenDraft = NonNullable<Awaited<ReturnType<typeof ipcClient.scripts.foresee.invoke>>>

/**
 * The settings of a script node's panel, and the result of its last run. They are kept here because zooming out removes
 * the panel.
 */
interface PanelState {
	/** `undefined` for the default text model. */
	model?: { providerId: string; modelId: string }
	/** Whether the text is added as a new season. `undefined` until the user has chosen. */
	append?: boolean
	/** The last answer to what parsing would change, with the text and the draft for which it was given. */
	foreseen?: ForeseenDraft & { source: string; draft: string }
	/** The chapter that was picked last. */
	chapter?: number
	/** How many pictures of the wired texts have become references, and how many could not be loaded. */
	images?: { kept: number; skipped: number }
}

const usePanels = create<Partial<Record<string, PanelState>>>()(() => ({}))
const NOTHING: PanelState = {}
export const usePanelState = (nodeId: string): PanelState => usePanels((panels) => panels[nodeId] ?? NOTHING)
export const setPanelState = (nodeId: string, changes: PanelState): void =>
	usePanels.setState((panels) => ({ [nodeId]: { ...panels[nodeId], ...changes } }))

const cancelled = new Set<unknown>()

interface ParseOptions {
	/** Whether the text is added after the present scenes. `undefined` adds it only if it is another screenplay. */
	append?: boolean
	/** Whether the model reads only the changed scenes, or all of them. */
	update: 'changes' | 'all'
}

/**
 * Parses a screenplay. The node keeps the job's id until the job has ended, even if the node isn't on screen meanwhile.
 */
export async function parseInNode(nodeId: string, { payload, images }: ParsePlan, wanted: ParseOptions): Promise<void> {
	const { model } = usePanels.getState()[nodeId] ?? NOTHING
	if (!payload) return
	const projectId = openProject()
	setPanelState(nodeId, { images: undefined })
	await runJobInNode(nodeId, async (_node, _board, jobId) => {
		if (images.length > 0) await keepImages(nodeId, images, () => cancelled.has(jobId))
		if (cancelled.has(jobId)) throw new Failure(reason('cancelled'))
		const { canUndo } = await ipcClient.scripts.parse.invoke({
			...payload,
			projectId,
			jobId,
			nodeId: 'sbb',
			...(model && { providerId: model.providerId, model: model.modelId }),
			...wanted,
		})
		// Reads everything again, because another canvas may be open by now, with a node that shows the same script.
		void mainQueryClient.invalidateQueries()
		enterDraft(projectId, canUndo)
	})
}

/** Called when the script has a new draft. Changes to the former draft can't be undone from then on. */
export function enterDraft(projectId: string, canUndo: boolean): void {
	endOffers(projectId)
	dropSteps(projectId)
	if (canUndo) offerUndo('parsePanel.changed', () => undoParse(projectId), projectId)
}

/** Drops the storyboard's undo steps, because they would restore shots of the former draft. */
function dropSteps(projectId: string): void {
	if (projectId === openProject()) dropSideChanges()
}

async function undoParse(projectId: string): Promise<void> {
	await ipcClient.scripts.undo.invoke({ projectId })
	dropSteps(projectId)
	await mainQueryClient.invalidateQueries()
}

export async function cancelParse(nodeId: string): Promise<void> {
	// Stops `parseInNode` if it is still loading the text's pictures, because `cancelRun` only ends the job that follows.
	cancelled.add(nodeById(nodeId)?.data?.jobId)
	await cancelRun(nodeId)
}

/** Stores the pictures of the wired texts in the node, which offers them as references for its shots. */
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

/** Shows the new scenes, unless the user is typing in the node or has opened another stage. */
export function showParsed(nodeId: string): void {
	setPanelState(nodeId, { append: undefined })
	void mainQueryClient.invalidateQueries()
	void showScenes(nodeId)
}

async function showScenes(nodeId: string): Promise<void> {
	const latestScript = queryCatalog.script.latestForProject.queryOptions({ projectId: openProject() })
	const script = await mainQueryClient.fetchQuery({ ...latestScript, staleTime: 0 }).catch(() => null)
	const scenes = (script?.result.scenes ?? []).map(({ index }) => ({ id: sceneId(index) }))
	const isTyping = document.activeElement?.closest(`[data-node-id="${CSS.escape(nodeId)}"] textarea`)
	amendNode(nodeId, (before) => {
		// Coding agents find the script by the `scriptId` of the node.
		const node = script ? { ...before, ...withData(before, { scriptId: script.id }) } : before
		const { stage = 'script' } = node.data ?? {}
		if (isTyping || stage !== 'script') return node
		const activeScene = shownScene(node, scenes) ?? scenes[0]?.id
		return { ...node, ...withData(node, { stage: 'breakdown', activeScene }) }
	})
}
