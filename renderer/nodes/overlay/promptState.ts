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
	/** Where the settings mend it, unless the reason leads to a better place. */
	tab?: SettingsTabId
	/** Nobody makes such things yet: an account at a site would do. */
	isWithoutProvider?: boolean
	/** As it came. */
	reason?: string
	/** The model that takes the place of one that is gone. */
	successor?: Successor
}

export interface PromptState {
	/** Written, but not sent. */
	draft?: string
	/** On its way: a draft again when the app ends before the answer. */
	sent?: string
	isSending?: boolean
	isTranslating?: boolean
	/** To take the place of what the field holds, once the bar is there. */
	putBack?: string
	notice?: Notice
}

type Prompts = Record<string, PromptState | undefined>

const DRAFTS_KEY = 'vellora:prompt-drafts'
const WRITTEN_AT_KEY = 'vellora:prompt-drafts-at'
const KEEP_DELAY_MS = 1000
/** More than people write before they send any. Nodes that are gone leave theirs behind. */
const MAX_DRAFTS = 300

/**
 * What the prompt bar of each node holds. It outlives the bar: a click elsewhere must not cost anybody their text, and an
 * answer may come when another node is selected. What was not sent is there again after a restart.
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

/** The browser writes its own copy some seconds later, which is too late when the whole computer ends. */
async function keepDrafts(): Promise<void> {
	isKeeping = false
	try {
		await ipcClient.canvas.drafts.keep.invoke({ at: stored.at, byNode: JSON.parse(stored.drafts) })
	} catch {
		// The browser's copy is left.
	}
}

/** Takes in what the browser had no time to write before the last end. */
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

/** The one that was changed last stands last: it is kept the longest. */
export const changePrompt = (nodeId: string, change: PromptState): void =>
	usePrompts.setState(({ [nodeId]: before, ...others }) => ({ ...others, [nodeId]: { ...before, ...change } }), true)

/** As the bar shows it, sent or not. */
export const promptOf = ({ id, data }: Pick<CanvasNode, 'id' | 'data'>): string =>
	usePrompts.getState()[id]?.draft ?? textOf(data?.prompt) ?? ''

export const hasDraft = (nodeId: string): boolean => !!usePrompts.getState()[nodeId]?.draft?.trim()

/** The node's own buttons order what the bar shows too. */
export function takeDraft(nodeId: string): void {
	const { draft } = usePrompts.getState()[nodeId] ?? {}
	if (!draft?.trim()) return
	changePrompt(nodeId, { draft: undefined })
	changeNodeData(nodeId, { prompt: draft.trim() })
}

/** The node as its bar shows it. */
export function withDraft(node: CanvasNode): CanvasNode {
	const draft = usePrompts.getState()[node.id]?.draft?.trim()
	return draft ? { ...node, ...withData(node, { prompt: draft }) } : node
}

/** The bar was closed: what it said has been read, and an emptied field starts with the node's own prompt again. */
export function forgetSeen(nodeId: string): void {
	const { draft, isSending } = usePrompts.getState()[nodeId] ?? {}
	changePrompt(nodeId, { notice: undefined, ...(!isSending && !draft?.trim() && { draft: undefined }) })
}

function readDrafts(): Prompts {
	const drafts = Object.entries(Object(parseJson(readStored(DRAFTS_KEY))))
	return Object.fromEntries(drafts.map(([nodeId, draft]) => [nodeId, { draft: String(draft) }]))
}

/** Takes over what is written and sent in another window. The returned function ends that. */
export function followDrafts(): () => void {
	const follow = ({ key }: StorageEvent) => {
		if (key !== DRAFTS_KEY) return
		const prompts = readDrafts()
		// It is stored already.
		stored = { ...stored, drafts: draftsOf(prompts) }
		usePrompts.setState(prompts, true)
	}
	window.addEventListener('storage', follow)
	return () => window.removeEventListener('storage', follow)
}
