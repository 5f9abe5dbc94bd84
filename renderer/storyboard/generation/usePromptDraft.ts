import { create } from 'zustand'
import { useOpenProject } from '../openProject'

/**
 * The prompt that the user has typed last, and the slot that it is for. Typing a prompt for another slot replaces it.
 * Kept outside the panel, because zooming out removes the panel.
 */
const useDraft = create<{ place?: string; text?: string }>()(() => ({}))

/**
 * The prompt for a slot. Until the user changes it, it is `seed`, the text made from the shot. Setting `undefined` goes
 * back to that.
 */
export function usePromptDraft(slot: string, seed: string) {
	const place = `${useOpenProject()} ${slot}`
	const draft = useDraft()
	const prompt = (draft.place === place ? draft.text : undefined) ?? seed
	return [prompt, (text: string | undefined) => useDraft.setState({ place, text })] as const
}
