/*
 * Describes nodes that hold written text and get it without a job. `makes` has an `answer` instead
 * of an `order`, so `generationOf` returns `undefined` here and the prompt bar waits for
 * `writeText`. `promptKindOf` also picks this record for nodes of other types in the mode
 * `ai_gen`.
 */
import { TextTools } from '../overlay/toolbar/TextTools'
import { DOCUMENT_ACCEPT, loadIntoText } from '../text/pickTextNodeFile'
import { TextNodeBody } from '../text/TextNodeBody'
import { writeText } from '../text/writeText'
import type { NodeKind } from './nodeKind'

/**
 * A `prompt` node with an aspect ratio in its data still counts as text, because
 * `canLookLikeImage` is off.
 */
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
