import { create } from 'zustand'
import { useOpenProject } from '../openProject'

/** What somebody is writing for one place, as long as no other one is opened: the panel itself goes with each zoom. */
const useDraft = create<{ place?: string; text?: string }>()(() => ({}))

/** Untouched, the prompt follows what is known of the shot; writing nothing at all goes back to that. */
export function usePromptDraft(slot: string, seed: string) {
	const place = `${useOpenProject()} ${slot}`
	const draft = useDraft()
	const prompt = (draft.place === place ? draft.text : undefined) ?? seed
	return [prompt, (text: string | undefined) => useDraft.setState({ place, text })] as const
}
