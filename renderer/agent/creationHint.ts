import { type ChatItem, findLastUserMessageIndex, reasonText, userAskedToCreate } from '#shared'

const SNIPPET_LENGTH = 60

/** For who asked for something on the canvas and got words only. Nothing when there is no need to say so. */
export function creationHint(entries: readonly ChatItem[]): string | undefined {
	const asked = findLastUserMessageIndex(entries)
	const question = entries[asked]
	if (question?.kind !== 'message' || !userAskedToCreate(question.text)) return undefined
	const since = entries.slice(asked + 1)
	if (since.some((item) => item.kind === 'plan')) return undefined

	const reply = since.findLast((item) => item.kind === 'message' && item.role === 'assistant')
	const [line = ''] = reply?.kind === 'message' ? reply.text.trim().split(/\r?\n/) : []
	const snippet = line.slice(0, SNIPPET_LENGTH)
	return [
		reasonText('nothingProposed'),
		snippet ? reasonText('perhapsMadeUpReply', { snippet }) : reasonText('perhapsMadeUp'),
		reasonText('proposeAgain'),
	].join('\n')
}
