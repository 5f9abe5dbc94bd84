import type { ShotRecord } from '#shared'
import { createInProjects } from '../openProject'

interface Draft {
	/** The stored description at the time of the edit. */
	stored: string
	text: string
}

/** Descriptions that aren't saved yet. They outlive the dialog, so a click that closes it by mistake loses nothing. */
const useDrafts = createInProjects<Partial<Record<string, Draft>>>({})

/** A shot's description with the user's unsaved changes. These are dropped when another description is stored. */
export function useDescriptionDraft({ id, desc }: Pick<ShotRecord, 'id' | 'desc'>) {
	const draft = useDrafts((drafts) => drafts[id])
	const text = draft?.stored === desc ? draft.text : desc
	return {
		text,
		isDirty: text.trim() !== desc.trim(),
		change: (text: string) => useDrafts.setState({ [id]: { stored: desc, text } }),
		reset: () => useDrafts.setState({ [id]: undefined }),
	}
}
export type DescriptionDraft = ReturnType<typeof useDescriptionDraft>
