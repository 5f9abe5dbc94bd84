import { create } from 'zustand'
import { parseJson, readStored, writeStored } from '../../app/pageStorage'
import type { SettingsTabId } from '../../app/windows/openSettings'

export interface Notice {
	text: string
	isError?: boolean
	/** Where the settings mend it. */
	tab?: SettingsTabId
}

export interface PromptState {
	/** Written, but not sent. */
	draft?: string
	/** On its way: a draft again when the app ends before the answer. */
	sent?: string
	isSending?: boolean
	isTranslating?: boolean
	notice?: Notice
}

type Prompts = Record<string, PromptState | undefined>

const DRAFTS_KEY = 'vellora:prompt-drafts'
/** Nodes that are gone leave theirs behind. */
const MAX_DRAFTS = 50

/**
 * What the prompt bar of each node holds. It outlives the bar: a click elsewhere must not cost anybody their text, and an
 * answer may come when another node is selected. What was not sent is there again after a restart.
 */
export const usePrompts = create<Prompts>()(() => {
	const drafts = Object.entries(Object(parseJson(readStored(DRAFTS_KEY))))
	return Object.fromEntries(drafts.map(([nodeId, draft]) => [nodeId, { draft: String(draft) }]))
})

let storedDrafts = draftsOf(usePrompts.getState())
usePrompts.subscribe((prompts) => {
	const drafts = draftsOf(prompts)
	if (drafts === storedDrafts) return
	storedDrafts = drafts
	writeStored(DRAFTS_KEY, drafts)
})

function draftsOf(prompts: Prompts): string {
	const written = Object.entries(prompts).flatMap(([id, { draft, sent } = {}]) => {
		const text = draft?.trim() ? draft : sent
		return text ? [[id, text]] : []
	})
	return JSON.stringify(Object.fromEntries(written.slice(-MAX_DRAFTS)))
}

export const changePrompt = (nodeId: string, change: PromptState): void =>
	usePrompts.setState((prompts) => ({ [nodeId]: { ...prompts[nodeId], ...change } }))

/** The bar was closed: what it said has been read, and an emptied field starts with the node's own prompt again. */
export function forgetSeen(nodeId: string): void {
	const { draft, isSending } = usePrompts.getState()[nodeId] ?? {}
	changePrompt(nodeId, { notice: undefined, ...(!isSending && !draft?.trim() && { draft: undefined }) })
}
