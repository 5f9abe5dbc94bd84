import { type CanvasNode, nodeDisplayName } from '#shared'
import { nodeById } from '../../canvas/store'
import { addResultNode, withResultNode } from '../../canvas/workspace/actions/addNodes'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { popupHasKeys } from '../../canvas/workspace/keyOwner'
import { recordStep } from '../../canvas/workspace/steps'
import { translateStored } from '../../core/locale'
import { changeLeftBoard } from '../assets/changeLeftNode'
import { showResult } from '../generation/showResult'
import { hasDraft } from '../overlay/promptState'
import { documentOf, nodeText, withText } from './nodeText'
import { isTypedInto } from './textModes'

interface Answer {
	text: string
	model: string
	/** The node's text when the new one was ordered. Empty if the node had a document. */
	before: string
	/** Whether the new text may replace `before`. */
	isReplacing: boolean
	/** `false` if the end of the new text is missing. */
	isWhole: boolean
}

const TEXT_HEIGHT = 200

/**
 * Puts a generated text into its node. If the node's own text or document has to stay, the text goes into a new node
 * beside it. If another canvas is open by now, the stored board is changed. Returns where the text is, or `undefined`
 * if the node was deleted.
 */
export async function landText(
	canvasId: string | undefined,
	nodeId: string,
	answer: Answer,
): Promise<'here' | 'beside' | undefined> {
	let place: 'here' | 'beside' = 'here'
	const isLeft = await changeLeftBoard(canvasId, (board) => {
		const node = board.nodes.find(({ id }) => id === nodeId)
		if (!node) return undefined
		place = keepsItsOwn(node, answer) ? 'beside' : 'here'
		return place === 'beside'
			? withResultNode(board, nodeId, 'prompt', (template) => inNewNode(template, node, answer))
			: { nodes: board.nodes.map((other) => (other === node ? { ...node, ...inNode(node, answer) } : other)) }
	})
	if (isLeft) return place

	const node = nodeById(nodeId)
	if (!node) return undefined
	if (!keepsItsOwn(node, answer)) {
		// Text that is being typed there has no undo step yet. It gets one first, so that undo can bring it back.
		recordStep()
		changeNode(nodeId, inNode(node, answer))
		return 'here'
	}
	const newId = addResultNode(nodeId, 'prompt', (template) => inNewNode(template, node, answer))
	const isBusyHere = hasDraft(nodeId) || isTypedInto(nodeId) || popupHasKeys()
	// If the text is unfinished, the prompt bar says why. Selecting the new node would close that bar.
	if (newId && answer.isWhole && !isBusyHere) showResult(newId, nodeId)
	return 'beside'
}

const keepsItsOwn = (node: CanvasNode, { isReplacing, isWhole }: Answer): boolean =>
	documentOf(node) !== undefined || (!(isReplacing && isWhole) && nodeText(node).trim() !== '')

/** Added to the name of a new node if the end of its text is missing. */
const unfinishedMark = () => translateStored('textBody.unfinished')

const inNewNode = (
	template: CanvasNode,
	source: CanvasNode,
	{ text, model, isWhole }: Answer,
): Partial<CanvasNode> => ({
	...withText(template, text, { model, mode: 'display' }),
	height: TEXT_HEIGHT,
	...(!isWhole && { name: nodeDisplayName(source).replace(unfinishedMark(), '') + unfinishedMark() }),
})

function inNode(node: CanvasNode, { text, model, before, isWhole }: Answer): Partial<CanvasNode> {
	const now = nodeText(node)
	const mode = isTypedInto(node.id) ? 'input' : 'display'
	return {
		height: node.data?.userSized ? node.height : TEXT_HEIGHT,
		...withText(node, now === before || !now ? text : `${now}\n\n${text}`, { model, mode }),
		...(isWhole && node.name && { name: node.name.replace(unfinishedMark(), '') }),
	}
}
