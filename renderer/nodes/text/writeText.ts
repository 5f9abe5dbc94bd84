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
import { showDocument, wordIsWhole } from './textModes'

const REWORK_SYSTEM_PROMPT =
	'The message is a wish, and below it the text that your reply will take the place of. If the wish is about that text, ' +
	'such as to shorten or translate it, do that to the text. If it asks for something else, write that as if the text ' +
	'were not there. Reply with the new text ONLY — no commentary, no preamble.'

/**
 * Has a text written for a node, of the text or the document that it holds. Resolves to that text only where the node has been
 * deleted meanwhile, so that the user can read it beside the prompt.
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
	if (!answer.text) throw why ? unfinished(why) : new Error(reasonText('noReply', { api: model }))
	// Pictures of a document have never been shown, so their addresses are as unknown as those that the model makes up.
	const shown = new Set(picturesIn(`${prompt}\n\n${before}`))
	const text = linkPictures(answer.text, (url) => shown.has(url))
	await wordIsWhole(node.id)
	playSound('generate')
	const place = await landText(canvasId, node.id, { text, model, before, isWhole: !why, isReplacing: !document })
	if (!place) return text
	if (!why) return undefined

	const refusal = unfinished(why, place)
	if (useView.getState().focusedNodeId !== node.id) showToast(`${nodeDisplayName(node)}: ${refusal.message}`, 'warning')
	throw refusal
}

/** Says why the end of an answer is missing, what can be done about it, and where the answer is. */
export function unfinished(why: Reason, place?: 'here' | 'beside'): Refusal {
	const message = translateReason(why)
	return new Refusal(
		place === 'beside' ? `${message}\n${translateStored('node.overlay.unfinishedBeside')}` : message,
		why.name === 'answerCutOff' ? 'ai_providers' : undefined,
	)
}

/** Fails before anything is ordered. */
async function readDocument(assetUrl: string): Promise<string> {
	const { text } = await ipcClient.documents.extractText.invoke({ assetUrl }).catch((error) => {
		throw new Refusal(translateReason(errorText(error)))
	})
	if (!text.trim()) throw new Refusal(translateReason(reasonText('nothingToParse')))
	return text
}
