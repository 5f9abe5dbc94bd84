import type { NodeData } from '#shared'
import { nodeById, setSelectedNodeIds, updateNode } from '../../canvas/store'
import { uncoverNode } from '../../canvas/view/camera'
import { changeNode } from '../../canvas/workspace/actions/changeBoard'
import { withData } from '../nodeFields'
import { focusPrompt } from '../overlay/promptOnEnter'
import { DOCUMENT_HEIGHT, documentOf, textNodeMode } from './nodeText'

const MENU_HEIGHT = 160
const TYPING_HEIGHT = 180

/** The field in which a node's text is typed, while it is on screen. */
export const textAreaOf = (nodeId: string): HTMLTextAreaElement | null =>
	document.querySelector(`[data-text-node-id="${CSS.escape(nodeId)}"]`)

/** The `data-` attributes of the field that has the caret. */
const caretField = (): DOMStringMap => (document.activeElement as HTMLElement | null)?.dataset ?? {}

export const isTypedInto = (nodeId: string): boolean => caretField().textNodeId === nodeId

const WORD_CHECK_MS = 20

/**
 * Waits until the user has finished the word that is being composed in the node's field. Chinese is typed with an input
 * method, and a new text in the field would break an unfinished word.
 */
export async function waitForWholeWord(nodeId: string): Promise<void> {
	while (caretField().composing === nodeId) await new Promise((resolve) => setTimeout(resolve, WORD_CHECK_MS))
}

/**
 * Opens a node for typing, at the end of its text or at the given place. This and the typing are one undo step, which
 * is added when the field loses the focus.
 */
export function startTyping(nodeId: string, caret?: number): void {
	const node = nodeById(nodeId)
	if (!node) return
	updateNode(nodeId, { height: Math.max(node.height, TYPING_HEIGHT), ...withData(node, { mode: 'input' }) })
	uncoverNode(nodeId)
	focusText(nodeId, caret)
}

export function letAiWrite(nodeId: string): void {
	const node = nodeById(nodeId)
	if (!node) return
	changeNode(nodeId, { height: Math.max(node.height, MENU_HEIGHT), ...withData(node, { mode: 'ai_gen' }) })
	uncoverNode(nodeId)
	focusPrompt()
}

/** Selects a text node and shows its menu. `changes` are made to the node's data in the same undo step. */
export function openTextMenu(nodeId: string, changes: NodeData = {}): void {
	const node = nodeById(nodeId)
	if (!node) return
	setSelectedNodeIds([nodeId])
	changeNode(nodeId, { height: MENU_HEIGHT, ...withData(node, { ...changes, mode: 'menu' }) })
}

/** Shows the card of the node's document again, in place of the menu or an empty field. */
export function showDocument(nodeId: string): void {
	const node = nodeById(nodeId)
	if (!node || !documentOf(node) || textNodeMode(node) === 'file' || isTypedInto(nodeId)) return
	changeNode(nodeId, { height: DOCUMENT_HEIGHT, ...withData(node, { mode: 'file' }) })
}

const NO_DOCUMENT = {
	fileId: undefined,
	assetUrl: undefined,
	fileName: undefined,
	fileSize: undefined,
	fileType: undefined,
}
export const removeDocument = (nodeId: string): void => openTextMenu(nodeId, NO_DOCUMENT)

/** Moves the focus to the node's field once that is drawn. */
function focusText(nodeId: string, caret?: number): void {
	requestAnimationFrame(() => {
		const area = textAreaOf(nodeId)
		area?.focus({ preventScroll: true })
		const place = caret ?? area?.value.length ?? 0
		area?.setSelectionRange(place, place)
	})
}
