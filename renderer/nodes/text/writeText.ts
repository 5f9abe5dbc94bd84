import {
	type CanvasNode,
	errorText,
	linkPictures,
	nodeDisplayName,
	picturesIn,
	type Reason,
	reasonText,
	whyUnfinished,
} from '#shared'
import { useView } from '../../canvas/store'
import { playSound, showToast } from '../../canvas/workspace/feedback'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, translateStored } from '../../core/locale'
import { Refusal } from '../generation/Refusal'
import { writerOf } from '../models'
import { skillsPayload } from '../nodeFields'
import { landText } from './landText'
import { documentOf, nodeText } from './nodeText'
import { showDocument, waitForWholeWord } from './textModes'

const REWORK_SYSTEM_PROMPT =
	'The message is a wish, and below it the text that your reply will take the place of. If the wish is about that text, ' +
	'such as to shorten or translate it, do that to the text. If it asks for something else, write that as if the text ' +
	'were not there. Reply with the new text ONLY — no commentary, no preamble.'

/**
 * Lets a text model write a text for a node, using the node's own text or document. Returns that text only if the node
 * was deleted meanwhile, so that the caller can show it beside the prompt.
 */
export async function writeText(node: CanvasNode, prompt: string): Promise<string | undefined> {
	const { canvasId } = useWorkspace.getState()
	const document = documentOf(node)
	const before = document ? '' : nodeText(node)
	const material = document ? await readDocument(document.assetUrl) : before
	if (document) showDocument(node.id)
	const { model, stopReason, ...answer } = await ipcClient.ai.generateText.invoke({
		...(before && { system: REWORK_SYSTEM_PROMPT }),
		prompt: material ? `${prompt}\n\n${material}` : prompt,
		...writerOf(node),
		...skillsPayload(node),
		reasoning: 'off',
	})
	const why = whyUnfinished(stopReason)
	// Web pictures in the answer become links, unless the user has already seen them. Those of a document were never
	// shown.
	const shown = new Set(picturesIn(`${prompt}\n\n${before}`))
	const text = linkPictures(answer.text, (url) => shown.has(url))
	await waitForWholeWord(node.id)
	playSound('generate')
	const place = await landText(canvasId, node.id, { text, model, before, isWhole: !why, isReplacing: !document })
	if (!place) return text
	if (!why) return undefined

	const refusal = unfinished(why, place)
	if (useView.getState().focusedNodeId !== node.id) showToast(`${nodeDisplayName(node)}: ${refusal.message}`, 'warning')
	throw refusal
}

/** Says why the end of an answer is missing, what can be done about it, and whether the answer is in a new node. */
export function unfinished(why: Reason, place?: 'here' | 'beside'): Refusal {
	const message = translateReason(why)
	return new Refusal(
		place === 'beside' ? `${message}\n${translateStored('node.overlay.unfinishedBeside')}` : message,
		why.name === 'answerCutOff' ? 'ai_providers' : undefined,
	)
}

/** Reads the text of a document. If that fails, it throws a `Refusal`, because nothing was ordered yet. */
async function readDocument(assetUrl: string): Promise<string> {
	const { text } = await ipcClient.documents.extractText.invoke({ assetUrl }).catch((error) => {
		throw new Refusal(translateReason(errorText(error)))
	})
	if (!text.trim()) throw new Refusal(translateReason(reasonText('nothingToParse')))
	return text
}
