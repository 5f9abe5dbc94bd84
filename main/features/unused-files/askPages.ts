import * as z from 'zod'
import { Failure, newUuid, reason } from '#shared'
import { desktop } from '../../core/desktop'
import { validatedSend } from '../../ipc/procedures'
import { broadcast } from '../../ipc/push'

const PATIENCE_MS = 15_000

/** The functions that take the pages' answers. `placeOf` makes the keys. */
const open = new Map<string, (ids: string[]) => void>()
const placeOf = (question: string, pageId: number): string => `${question} ${pageId}`

/**
 * Asks all open pages for the ids of files that they still need, for example for undo steps. Pages save before they
 * answer. Throws if one of them doesn't answer.
 */
export async function askPages(): Promise<string[]> {
	const question = newUuid()
	const places = desktop().windows.map(({ id }) => placeOf(question, id))
	const answers = places.map((place) => new Promise<string[]>((resolve) => open.set(place, resolve)))
	broadcast('files:asked', question)
	let timer: NodeJS.Timeout | undefined
	const silence = new Promise<never>((_resolve, reject) => {
		timer = setTimeout(() => reject(new Failure(reason('unusedSilent'))), PATIENCE_MS)
	})
	try {
		return (await Promise.race([Promise.all(answers), silence])).flat()
	} finally {
		clearTimeout(timer)
		for (const place of places) open.delete(place)
	}
}

export const hearPage = validatedSend(
	z.object({ question: z.string(), ids: z.array(z.string()) }),
	({ question, ids }, { senderId }) => open.get(placeOf(question, senderId))?.(ids),
)
