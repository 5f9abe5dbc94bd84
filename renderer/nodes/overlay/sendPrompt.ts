import { type CanvasNode, errorText, isReason, whyUnfinished } from '#shared'
import { nodeById, useCanvas, useView } from '../../canvas/store'
import { popupHasKeys } from '../../canvas/workspace/keyOwner'
import { ipcClient } from '../../core/ipcClient'
import { type TextKey, translateReason, translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { announceForNode, isRunning, startRun } from '../generation/runs'
import { successorIn, taskOf } from '../generation/successor'
import { promptKindOf } from '../kinds/nodeKinds'
import { runnerOf } from '../models'
import { withMentionsOfNow } from '../prompt/followMentions'
import { isTypedInto } from '../text/textModes'
import { unfinished } from '../text/writeText'
import { changePrompt, type Notice, usePrompts } from './promptState'

/** Whether there is anything to send: an "@" alone is a mention that nobody has finished. */
export const isPrompt = (text: string): boolean => !['', '@'].includes(text.trim())

export async function sendPrompt(nodeId: string, written: string): Promise<void> {
	const prompt = written.trim()
	const node = nodeById(nodeId)
	const makes = node && promptKindOf(node).makes
	const { isSending, isTranslating } = usePrompts.getState()[nodeId] ?? {}
	if (!isPrompt(written) || !makes || isRunning(node) || isSending || isTranslating) return

	const board = useCanvas.getState()
	changePrompt(nodeId, { draft: '', sent: written, isSending: true, notice: undefined })
	markWorking(nodeId, true)
	try {
		const answer = await ('answer' in makes
			? announceAnswer(node, makes.answer(node, prompt))
			: startRun(nodeId, prompt))
		if (answer) changePrompt(nodeId, { notice: { text: withoutMark(answer) } })
		// If the user has typed a new prompt meanwhile, that one stays in the bar.
		else if (!usePrompts.getState()[nodeId]?.draft?.trim()) {
			const isBusyThere = isTypedInto(nodeId) || popupHasKeys()
			const isOpen = useView.getState().focusedNodeId === nodeId
			changePrompt(nodeId, isOpen && !isBusyThere ? { isClosing: true } : { draft: undefined })
		}
	} catch (error) {
		// The failed prompt comes back, followed by what the user has typed meanwhile.
		const unsent = withMentionsOfNow(nodeId, written, board)
		const draft = [unsent, usePrompts.getState()[nodeId]?.draft].filter(Boolean).join('\n')
		changePrompt(nodeId, { draft, notice: failureNotice(error, node, makes.failure) })
	} finally {
		changePrompt(nodeId, { sent: undefined, isSending: false })
		markWorking(nodeId, false)
	}
}

/** Tells users of a screen reader that an answer is being made, and that it has come. For jobs, `runs.ts` does that. */
async function announceAnswer<Notice>(node: CanvasNode, answer: Promise<Notice>): Promise<Notice> {
	announceForNode(node, translateStored('canvas.generating'))
	const notice = await answer
	if (!notice) announceForNode(node, translateStored('canvas.generated'))
	return notice
}

/** Finds a model that can do the task of the node's next prompt. Throws if there is none. */
export function findModel(nodeId: string): Promise<unknown> {
	const node = nodeById(nodeId)
	return ipcClient.routes.resolve.invoke(node ? taskOf(node) : 'text')
}

/** Sets whether the canvas shows the node as working. */
export function markWorking(nodeId: string, isWorking: boolean): void {
	useView.setState(({ workingNodeIds }) => {
		const ids = new Set(workingNodeIds)
		if (isWorking) ids.add(nodeId)
		else ids.delete(nodeId)
		return { workingNodeIds: ids }
	})
}

function failureNotice(thrown: unknown, node: CanvasNode, failure: TextKey): Notice {
	const error = errorText(thrown)
	if (thrown instanceof Refusal) return { text: error, isError: true, tab: thrown.tab }
	const successor = successorIn(error, node, runnerOf({}, taskOf(node)))
	if (successor) return { text: translateReason(error), isError: true, successor }
	// The reason becomes a part of another sentence, so its own full stop is removed.
	const text = translateStored(failure, { error: translateReason(error).replace(/[.。]$/, '') })
	const isWithoutProvider = isReason(thrown, 'noProvider', 'noKey', 'noModel')
	return { text: withoutMark(text), isError: true, tab: 'ai_providers', reason: error, isWithoutProvider }
}

/** Removes the emoji with which some texts begin, because notices are shown without one. */
export function withoutMark(text: string): string {
	const rest = text.replace(/^(?:[⚠💡✨🔊🎬📝📍🎨🎯]\uFE0F?|\uFE0F)\s*(?:⚠\uFE0F?)?\s*/u, '').trim()
	return rest || text
}

const TRANSLATE_SYSTEM_PROMPT =
	"Translate the user's text-to-image/video prompt into English. Reply with the translation ONLY — no quotes, no " +
	'commentary, no preamble. Keep every @-mention token (e.g. @image1, @video2) exactly as written. If the text is ' +
	'already English, return it unchanged.'

/** Translates a prompt into English. Errors are shown beside the prompt, and the result is `undefined` then. */
export async function translatePrompt(nodeId: string, written: string): Promise<string | undefined> {
	changePrompt(nodeId, { isTranslating: true, notice: undefined })
	try {
		const request = { system: TRANSLATE_SYSTEM_PROMPT, prompt: written, reasoning: 'off' as const }
		const { text, stopReason } = await ipcClient.ai.generateText.invoke(request)
		const why = whyUnfinished(stopReason)
		if (!why) return text.trim() || undefined
		const { message, tab } = unfinished(why)
		const notice = { text: translateStored('node.overlay.translate.failedPrefix') + message, isError: true, tab }
		changePrompt(nodeId, { notice })
		return undefined
	} catch (thrown) {
		const error = errorText(thrown)
		const text = isReason(thrown, 'noProvider')
			? translateStored('node.overlay.translate.routeRequired')
			: translateStored('node.overlay.translate.failedPrefix') + translateReason(error)
		changePrompt(nodeId, { notice: { text, isError: true, reason: error } })
		return undefined
	} finally {
		changePrompt(nodeId, { isTranslating: false })
	}
}
