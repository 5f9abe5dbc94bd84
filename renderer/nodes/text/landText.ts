import { type Board, type CanvasNode, nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { withResultNode } from '../../canvas/workspace/actions/addNodes'
import { popupHasKeys } from '../../canvas/workspace/keyOwner'
import { edit, recordStep } from '../../canvas/workspace/steps'
import { translateStored } from '../../core/locale'
import { changeLeftBoard } from '../assets/changeLeftNode'
import { showResult } from '../generation/showResult'
import { hasDraft } from '../overlay/promptState'
import { documentOf, nodeText, withText } from './nodeText'
import { isTypedInto } from './textModes'

interface Answer {
	text: string
	model: string
	/** What the node showed when the text was ordered. */
	before: string
	/** Whether the text may take the place of that. */
	isReplacing: boolean
	/** Otherwise its end is missing. */
	isWhole: boolean
}

const TEXT_HEIGHT = 200

/**
 * Puts a written text into its node, as that is by now, or into a text node beside it where the node's own text or document
 * has to stay. That is one undo step, or done on the stored board if another canvas is open. Tells where the text is;
 * `undefined` if the node has been deleted.
 */
export async function landText(
	canvasId: string | undefined,
	nodeId: string,
	answer: Answer,
): Promise<'here' | 'beside' | undefined> {
	let place: 'here' | 'beside' | undefined
	const land = ({ nodes, edges }: Pick<Board, 'nodes' | 'edges'>) => {
		const node = nodes.find(({ id }) => id === nodeId)
		if (!node) return undefined
		place = keepsItsOwn(node, answer) ? 'beside' : 'here'
		return place === 'beside'
			? withResultNode({ nodes, edges }, nodeId, 'prompt', (template) => inNewNode(template, node, answer))
			: { nodes: nodes.map((other) => (other === node ? inNode(node, answer) : other)), edges }
	}
	if (await changeLeftBoard(canvasId, land)) return place
	const board = land(useCanvas.getState())
	if (!board) return undefined
	// What somebody is typing there has no step yet: undo brings it back.
	recordStep()
	edit(board)
	const isBusyHere = hasDraft(nodeId) || isTypedInto(nodeId) || popupHasKeys()
	// Beside an unfinished text, the prompt bar says why, so it stays open.
	if (place === 'beside' && answer.isWhole && !isBusyHere) showResult(board.nodes.at(-1)!.id, nodeId)
	return place
}

const keepsItsOwn = (node: CanvasNode, { isReplacing, isWhole }: Answer): boolean =>
	documentOf(node) !== undefined || (!(isReplacing && isWhole) && nodeText(node).trim() !== '')

/** The name tells people later that the text is no whole one. */
const inNewNode = (
	template: CanvasNode,
	source: CanvasNode,
	{ text, model, isWhole }: Answer,
): Partial<CanvasNode> => ({
	...withText(template, text, { model, mode: 'display' }),
	height: TEXT_HEIGHT,
	...(!isWhole && { name: translateStored('textBody.unfinished', { name: nodeDisplayName(source) }) }),
})

function inNode(node: CanvasNode, { text, model, before }: Answer): CanvasNode {
	const now = nodeText(node)
	const mode = isTypedInto(node.id) ? 'input' : 'display'
	return {
		...node,
		height: node.data?.userSized ? node.height : TEXT_HEIGHT,
		...withText(node, now === before || !now ? text : `${now}\n\n${text}`, { model, mode }),
	}
}
