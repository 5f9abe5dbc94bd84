import { type CanvasNode, linkPictures } from '#shared'
import { nodeById } from '../../canvas/store'
import type { NodePatch } from '../../canvas/view/callbacks'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { playSound } from '../../canvas/workspace/feedback'
import { recordStep } from '../../canvas/workspace/steps'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { ipcClient } from '../../core/ipcClient'
import { changeLeftNode } from '../assets/changeLeftNode'
import { writerOf } from '../models'
import { skillsPayload } from '../nodeFields'
import { TextTools } from '../overlay/toolbar/TextTools'
import { nodeText, withText } from '../text/nodeText'
import { DOCUMENT_ACCEPT, loadIntoText } from '../text/pickTextNodeFile'
import { TextNodeBody } from '../text/TextNodeBody'
import { isTypedInto, wordIsWhole } from '../text/textModes'
import type { NodeKind } from './nodeKind'

export const text: NodeKind = {
	id: 'text',
	types: ['prompt', 'note'],
	canLookLikeImage: false,
	Body: TextNodeBody,
	Tools: TextTools,
	Choices: undefined,
	capability: 'Text',
	modelPlaceholder: 'node.overlay.modelPlaceholder.default',
	skillModality: 'text',
	promptPlaceholder: 'node.overlay.placeholder.text',
	quickPrompts: [
		{
			label: 'node.overlay.chip.creativeCopy',
			prompt: 'node.overlay.prompt.creative',
			rework: 'node.overlay.rework.creative',
		},
		{ label: 'node.overlay.chip.brief', prompt: 'node.overlay.prompt.brief', rework: 'node.overlay.rework.brief' },
		{
			label: 'node.overlay.chip.brainstorm',
			prompt: 'node.overlay.prompt.brainstorm',
			rework: 'node.overlay.rework.brainstorm',
		},
	],
	presets: [],
	isShapedByRatio: false,
	size: undefined,
	files: { accept: DOCUMENT_ACCEPT, load: (file) => loadIntoText(file, 'display') },
	makes: { answer: writeText, failure: 'node.overlay.error.textGenFailed' },
}

const REWORK_SYSTEM_PROMPT =
	'The message is a wish, and below it the text that your reply will take the place of. If the wish is about that text, ' +
	'such as to shorten or translate it, do that to the text. If it asks for something else, write that as if the text ' +
	'were not there. Reply with the new text ONLY — no commentary, no preamble.'

/** Into the node as it is by then, also while another canvas is open. The text of a deleted one waits beside its prompt. */
async function writeText(node: CanvasNode, prompt: string): Promise<string | undefined> {
	const { canvasId } = useWorkspace.getState()
	const before = nodeText(node)
	const asked = before ? `${prompt}\n\n${before}` : prompt
	const answer = await ipcClient.ai.generateText.invoke({
		...(before && { system: REWORK_SYSTEM_PROMPT }),
		prompt: asked,
		...writerOf(node),
		...skillsPayload(node),
		reasoning: 'off',
	})
	const text = linkPictures(answer.text, (picture) => asked.includes(picture))
	await wordIsWhole(node.id)
	playSound('generate')
	const written = (now: CanvasNode): NodePatch => {
		const meanwhile = nodeText(now) === before ? '' : nodeText(now)
		return {
			height: now.data?.userSized ? now.height : 200,
			...withText(now, meanwhile ? `${meanwhile}\n\n${text}` : text, {
				model: answer.model,
				mode: isTypedInto(now.id) ? 'input' : 'display',
			}),
		}
	}
	if (await changeLeftNode(canvasId, node.id, (now) => ({ ...now, ...written(now) }))) return undefined
	const now = nodeById(node.id)
	if (!now) return text
	// What somebody is typing there has no step yet: undo brings it back.
	recordStep()
	changeNode(node.id, written(now))
	return undefined
}
