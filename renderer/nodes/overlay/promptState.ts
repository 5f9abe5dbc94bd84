import { create } from 'zustand'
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
	isSending?: boolean
	isTranslating?: boolean
	notice?: Notice
}

/**
 * What the prompt bar of each node holds. It outlives the bar: a click elsewhere must not cost anybody their text, and an
 * answer may come when another node is selected.
 */
export const usePrompts = create<Record<string, PromptState | undefined>>()(() => ({}))

export const changePrompt = (nodeId: string, change: PromptState): void =>
	usePrompts.setState((prompts) => ({ [nodeId]: { ...prompts[nodeId], ...change } }))

/** The bar was closed: what it said has been read, and an emptied field starts with the node's own prompt again. */
export function forgetSeen(nodeId: string): void {
	const { draft, isSending } = usePrompts.getState()[nodeId] ?? {}
	changePrompt(nodeId, { notice: undefined, ...(!isSending && !draft?.trim() && { draft: undefined }) })
}
