import { type ChatItem, findLastUserMessageIndex, reasonText, userAskedToCreate } from '#shared'

const SNIPPET_LENGTH = 60

/** Whether the item tells why the agent has made nothing, such as an error or a refused permission. */
const isRefusal = (item: ChatItem): boolean =>
	item.kind === 'error' ||
	(item.kind === 'permission' && item.state !== 'granted') ||
	(item.kind === 'system' && item.tone === 'warning')

/**
 * A warning if the user seems to have asked for something new on the canvas, but the agent has proposed nothing. There
 * is none if the chat shows a reason, or if the agent has asked something back.
 */
export function creationHint(entries: readonly ChatItem[]): string | undefined {
	const asked = findLastUserMessageIndex(entries)
	const question = entries[asked]
	if (question?.kind !== 'message' || !userAskedToCreate(question.text)) return undefined
	const since = entries.slice(asked + 1)
	if (since.some((item) => item.kind === 'plan' || isRefusal(item))) return undefined

	const last = since.findLast((item) => item.kind === 'message' && item.role === 'assistant')
	const reply = last?.kind === 'message' ? last.text.trim() : ''
	// The agent has asked the user something first.
	if (/[?？][\s*_"'”’)）]*$/.test(reply)) return undefined
	const [line = ''] = reply.split(/\r?\n/)
	const snippet = line.slice(0, SNIPPET_LENGTH)
	return [
		reasonText('nothingProposed'),
		snippet ? reasonText('perhapsMadeUpReply', { snippet }) : reasonText('perhapsMadeUp'),
		reasonText('proposeAgain'),
	].join('\n')
}
