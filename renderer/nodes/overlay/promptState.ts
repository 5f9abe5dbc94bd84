import { create } from 'zustand'
import type { CanvasNode } from '#shared'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { ipcClient } from '../../core/ipcClient'
import { parseJson, readStored, writeStored } from '../../core/pageStorage'
import type { SettingsTabId } from '../../frame/windows/openSettings'
import type { Successor } from '../generation/successor'
import { textOf, withData } from '../nodeFields'

export interface Notice {
	text: string
	isError?: boolean
	/** The tab of the settings where the user can solve the problem. `reason` may lead to a more exact place. */
	tab?: SettingsTabId
	/** No provider can do this task yet, so the notice offers to sign in to a web site that can. */
	isWithoutProvider?: boolean
	/** The error before it was translated. */
	reason?: string
	/** The model that takes the place of one that is gone. */
	successor?: Successor
}

export interface PromptState {
	/** Written, but not sent. */
	draft?: string
	/** The prompt that is being sent. Without a new draft it is stored as one, in case the app ends before the answer. */
	sent?: string
	isSending?: boolean
	isTranslating?: boolean
	/** The prompt was ordered, so its bar closes unless the user writes on. */
	isClosing?: boolean
	/** A text that replaces the one in the field, once the bar is shown. */
	putBack?: string
	notice?: Notice
}

type Prompts = Record<string, PromptState | undefined>

const DRAFTS_KEY = 'vellora:prompt-drafts'
const WRITTEN_AT_KEY = 'vellora:prompt-drafts-at'
const KEEP_DELAY_MS = 1000
/** The most drafts that are stored. Otherwise the drafts of deleted nodes would add up. */
const MAX_DRAFTS = 300

/**
 * The state of each node's prompt bar. It is kept after the bar has closed, so that a click elsewhere loses no text,
 * and because an answer may arrive while another node is selected. Drafts are restored after a restart.
 */
export const usePrompts = create<Prompts>()(readDrafts)

let stored = { at: Number(readStored(WRITTEN_AT_KEY)), drafts: draftsOf(usePrompts.getState()) }
let isKeeping = false
usePrompts.subscribe((prompts) => {
	const drafts = draftsOf(prompts)
	if (drafts === stored.drafts) return
	stored = { at: Date.now(), drafts }
	writeStored(DRAFTS_KEY, drafts)
	writeStored(WRITTEN_AT_KEY, String(stored.at))
	if (!isKeeping) setTimeout(keepDrafts, KEEP_DELAY_MS)
	isKeeping = true
})

/**
 * Stores the drafts in the main process as well. The browser writes them to the disk only some seconds later, and the
 * computer may lose power before that.
 */
async function keepDrafts(): Promise<void> {
	isKeeping = false
	try {
		await ipcClient.canvas.drafts.keep.invoke({ at: stored.at, byNode: JSON.parse(stored.drafts) })
	} catch {
		// The browser's copy is left.
	}
}

/** Restores the drafts that the browser had not yet written to the disk when the app ended. */
export async function recoverDrafts(): Promise<void> {
	const kept = await ipcClient.canvas.drafts.load.invoke().catch(() => null)
	if (!kept || kept.at <= stored.at) return
	for (const nodeId of Object.keys({ ...usePrompts.getState(), ...kept.byNode })) {
		changePrompt(nodeId, { draft: kept.byNode[nodeId] })
	}
}

function draftsOf(prompts: Prompts): string {
	const written = Object.entries(prompts).flatMap(([id, { draft, sent } = {}]) => {
		const text = draft?.trim() ? draft : sent
		return text ? [[id, text]] : []
	})
	return JSON.stringify(Object.fromEntries(written.slice(-MAX_DRAFTS)))
}

/**
 * Changes the state of a node's prompt bar, and moves it to the end of the record. If there are too many drafts, those
 * at the beginning aren't stored.
 */
export const changePrompt = (nodeId: string, change: PromptState): void =>
	usePrompts.setState(({ [nodeId]: before, ...others }) => ({ ...others, [nodeId]: { ...before, ...change } }), true)

/** The node's prompt as the prompt bar shows it, sent or not. */
export const promptOf = ({ id, data }: Pick<CanvasNode, 'id' | 'data'>): string =>
	usePrompts.getState()[id]?.draft ?? textOf(data?.prompt) ?? ''

export const hasDraft = (nodeId: string): boolean => !!usePrompts.getState()[nodeId]?.draft?.trim()

/** Makes the draft the node's prompt. A button in a node's body can then order what the user sees in the prompt bar. */
export function takeDraft(nodeId: string): void {
	const { draft } = usePrompts.getState()[nodeId] ?? {}
	if (!draft?.trim()) return
	changePrompt(nodeId, { draft: undefined })
	changeNodeData(nodeId, { prompt: draft.trim() })
}

/** The node with its draft as its prompt. */
export function withDraft(node: CanvasNode): CanvasNode {
	const draft = usePrompts.getState()[node.id]?.draft?.trim()
	return draft ? { ...node, ...withData(node, { prompt: draft }) } : node
}

/**
 * Called when a prompt bar has closed. Its notice was read, so it is removed. A field that the user has emptied shows
 * the node's own prompt again next time.
 */
export function forgetSeen(nodeId: string): void {
	const { draft, isSending } = usePrompts.getState()[nodeId] ?? {}
	changePrompt(nodeId, {
		notice: undefined,
		isClosing: undefined,
		...(!isSending && !draft?.trim() && { draft: undefined }),
	})
}

function readDrafts(): Prompts {
	const drafts = Object.entries(Object(parseJson(readStored(DRAFTS_KEY))))
	return Object.fromEntries(drafts.map(([nodeId, draft]) => [nodeId, { draft: String(draft) }]))
}

/** Keeps the drafts of this window equal to those that another window stores. The returned function ends that. */
export function followDrafts(): () => void {
	const follow = ({ key }: StorageEvent) => {
		if (key !== DRAFTS_KEY) return
		const prompts = readDrafts()
		// The other window has already stored these drafts.
		stored = { ...stored, drafts: draftsOf(prompts) }
		usePrompts.setState(prompts, true)
	}
	window.addEventListener('storage', follow)
	return () => window.removeEventListener('storage', follow)
}
