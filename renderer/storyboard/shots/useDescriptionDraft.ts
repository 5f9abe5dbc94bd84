import type { ShotRecord } from '#shared'
import { createInProjects } from '../openProject'

interface Draft {
	/** What was stored when it was begun. */
	stored: string
	text: string
}

/** Descriptions that nobody has saved yet: a click beside the dialog loses nothing. */
const useDrafts = createInProjects<Partial<Record<string, Draft>>>({})

/** A shot's description while somebody works at it. It begins anew when another one is stored. */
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
