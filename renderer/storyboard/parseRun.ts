import { create } from 'zustand'
import { Failure, reason, sceneId } from '#shared'
import { nodeById } from '../canvas/store'
import { amendNode, dropSideChanges } from '../canvas/workspace/steps'
import { mainQueryClient } from '../core/answers'
import { ipcClient } from '../core/ipcClient'
import { cancelRun, composeRun } from '../nodes/generation/runs'
import { withData } from '../nodes/nodeFields'
import { imageUrlKind } from './markdownImages'
import { endOffers, offerUndo } from './offerUndo'
import { openProject } from './openProject'
import { queryCatalog } from './queryCatalog'
import type { ParsePlan } from './scriptSources'
import { shownScene } from './shownScene'

export type ForeseenDraft = NonNullable<Awaited<ReturnType<typeof ipcClient.scripts.foresee.invoke>>>

/** What a script node's panel is set to, and how its last run went: both outlive the panel, which goes with each zoom. */
interface PanelState {
	/** Nothing: whoever the main process finds for texts. */
	model?: { providerId: string; modelId: string }
	/** Nothing until somebody has chosen. */
	append?: boolean
	/** What the node's text would change, when it was asked last, and in which draft. */
	foreseen?: ForeseenDraft & { source: string; draft: string }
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

interface ParseOptions {
	/** Nothing: only another screenplay is appended. */
	append?: boolean
	/** What is read of it. */
	update: 'changes' | 'all'
}

/** Has a screenplay read. The node holds the job until that has ended, whatever is on screen meanwhile. */
export async function parseInNode(nodeId: string, { payload, images }: ParsePlan, wanted: ParseOptions): Promise<void> {
	const { model } = usePanels.getState()[nodeId] ?? NOTHING
	if (!payload) return
	const projectId = openProject()
	setPanelState(nodeId, { images: undefined })
	await composeRun(nodeId, async (_node, _board, jobId) => {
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
		// Another canvas may be open by now, with a node that shows the same script.
		void mainQueryClient.invalidateQueries()
		enterDraft(projectId, canUndo)
	})
}

/** A new draft has come: the lists of the one before it are over. */
export function enterDraft(projectId: string, canUndo: boolean): void {
	endOffers(projectId)
	dropSteps(projectId)
	if (canUndo) offerUndo('parsePanel.changed', () => undoParse(projectId), projectId)
}

/** They change lists of a draft that is over. */
function dropSteps(projectId: string): void {
	if (projectId === openProject()) dropSideChanges()
}

async function undoParse(projectId: string): Promise<void> {
	await ipcClient.scripts.undo.invoke({ projectId })
	dropSteps(projectId)
	await mainQueryClient.invalidateQueries()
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

/** Shows the new scenes, unless somebody has gone on to something else. */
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
		// Agents read the script that the node names.
		const node = script ? { ...before, ...withData(before, { scriptId: script.id }) } : before
		const { stage = 'script' } = node.data ?? {}
		if (isTyping || stage !== 'script') return node
		const activeScene = shownScene(node, scenes) ?? scenes[0]?.id
		return { ...node, ...withData(node, { stage: 'breakdown', activeScene }) }
	})
}
