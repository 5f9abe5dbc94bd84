import type { CanvasNode } from '#shared'
import { nodeById } from '../../canvas/store'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { playSound } from '../../canvas/workspace/feedback'
import { ipcClient } from '../../core/ipcClient'
import { writerOf } from '../models'
import { skillsPayload } from '../nodeFields'
import { TextTools } from '../overlay/toolbar/TextTools'
import { DOCUMENT_ACCEPT, loadIntoText } from '../text/pickTextNodeFile'
import { TextNodeBody } from '../text/TextNodeBody'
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
	files: { accept: DOCUMENT_ACCEPT, load: loadIntoText },
	makes: { answer: writeText, failure: 'node.overlay.error.textGenFailed' },
}

async function writeText(node: CanvasNode, prompt: string): Promise<string | undefined> {
	const { text, model } = await ipcClient.ai.generateText.invoke({
		prompt,
		...writerOf(node),
		...skillsPayload(node),
		reasoning: 'off',
	})
	playSound('generate')
	const now = nodeById(node.id)
	// Another canvas is open by now: the text waits beside the node's prompt.
	if (!now) return text
	const height = now.data?.userSized ? now.height : 200
	changeNode(node.id, { description: text, height, data: { ...now.data, text, model, mode: 'display' } })
	return undefined
}
