import { type ChatItem, findLastUserMessageIndex, reasonText, userAskedToCreate } from '#shared'

const SNIPPET_LENGTH = 60

/** Somebody has kept the agent from it, or something, and that stands in the chat. */
const isRefusal = (item: ChatItem): boolean =>
	item.kind === 'error' ||
	(item.kind === 'permission' && item.state !== 'granted') ||
	(item.kind === 'system' && item.tone === 'warning')

/** For who asked for something on the canvas and got words only. Nothing when there is no need to say so. */
export function creationHint(entries: readonly ChatItem[]): string | undefined {
	const asked = findLastUserMessageIndex(entries)
	const question = entries[asked]
	if (question?.kind !== 'message' || !userAskedToCreate(question.text)) return undefined
	const since = entries.slice(asked + 1)
	if (since.some((item) => item.kind === 'plan' || isRefusal(item))) return undefined

	const last = since.findLast((item) => item.kind === 'message' && item.role === 'assistant')
	const reply = last?.kind === 'message' ? last.text.trim() : ''
	// It wants to know more first.
	if (/[?？][\s*_"'”’)）]*$/.test(reply)) return undefined
	const [line = ''] = reply.split(/\r?\n/)
	const snippet = line.slice(0, SNIPPET_LENGTH)
	return [
		reasonText('nothingProposed'),
		snippet ? reasonText('perhapsMadeUpReply', { snippet }) : reasonText('perhapsMadeUp'),
		reasonText('proposeAgain'),
	].join('\n')
}
