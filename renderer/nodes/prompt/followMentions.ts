import type { CanvasNode } from '#shared'
import { takesOf } from '../../canvas/connections/wires'
import { withDraft } from '../../canvas/registry/nodeRegistry'
import { boardIndex, edgesByNode, registerFollowUp, useCanvas, useView, type WiredBoard } from '../../canvas/store'
import { useWorkspace } from '../../canvas/workspace/useWorkspace'
import { generationOf, kindOfNode } from '../kinds/nodeKinds'
import { textOf, withData } from '../nodeFields'
import { usePrompts } from '../overlay/promptState'
import { lentKinds } from '../references/upstreamAssets'
import {
	caretAfter,
	inCopy,
	type Place,
	type ReadPrompt,
	textOfPrompt,
	writeForPiece,
	writePrompt,
} from './mentionedPictures'
import { hasRemembered, recallPrompt, rememberPrompt } from './promptMemory'

/**
 * How each deleted node with an unsent prompt was last wired. If undo restores the node, that prompt is rewritten for
 * the present board.
 */
const lastPlaces = new Map<string, Place>()

/** What the prompts of new copies mention, by the ids of the copies, until these are on the board. */
const copied = new Map<string, ReadPrompt>()

/**
 * Set while the user composes words with an input method, such as one for Chinese. Until the last word is complete, the
 * text in the open prompt bar isn't rewritten. `nodeId` is the node of that bar, and the text was written for `board`.
 */
let composing: { nodeId: string | undefined; field: Node; board: WiredBoard } | undefined

/**
 * Keeps the mentions in prompts correct. "@Image2" means the node's second picture, which may be another one after a
 * change of the board. The prompt is then rewritten so that it goes on mentioning the same pictures. The returned
 * function ends that.
 */
export function followMentions(): () => void {
	let releasing = 0
	const hold = ({ target }: Event) => {
		clearTimeout(releasing)
		// In Korean, the next word may begin at once. The text wasn't rewritten in between, so the earlier `board` counts.
		if (composing?.field === target) return
		release()
		composing = { nodeId: useView.getState().focusedNodeId, field: target as Node, board: useCanvas.getState() }
	}
	const release = () => {
		const { nodeId = '', board } = composing ?? {}
		composing = undefined
		if (board) rewriteDrafts(useCanvas.getState(), board, [nodeId])
	}
	const releaseSoon = () => {
		releasing = window.setTimeout(release)
	}
	/** The next key may be an Enter that sends the text. */
	const releaseBeforeKey = ({ isComposing }: KeyboardEvent) => {
		if (!isComposing) release()
	}
	const listening = new AbortController()
	const { signal } = listening
	document.addEventListener('compositionstart', hold, { signal })
	document.addEventListener('compositionend', releaseSoon, { signal })
	document.addEventListener('keydown', releaseBeforeKey, { signal, capture: true })
	const stops = [
		registerFollowUp(withTrueMentions),
		useCanvas.subscribe((now, before) => {
			// While another canvas is being opened, `before` may be a different board, so no prompt is rewritten.
			if (!useWorkspace.getState().isOpen) return
			// A text area that was removed sends no `compositionend`.
			if (composing?.field.isConnected === false) release()
			rewriteDrafts(now, before)
		}),
		() => listening.abort(),
	]
	return () => {
		for (const stop of stops) stop()
	}
}

/** The nodes of a changed board, with prompts that mention the same pictures as before. */
export function withTrueMentions(now: WiredBoard, before: WiredBoard): CanvasNode[] {
	if (!mayShiftNames(now, before)) return now.nodes
	const nodes = now.nodes.map((node) => {
		const text = textOf(node.data?.prompt)
		if (!text || !mayMention(node, text)) return node
		const isFromTemplate = node.data?.promptCountsEmpty === true
		const [then, place] = [isFromTemplate ? undefined : placeOf(node.id, before), placeOf(node.id, now)!]
		// A text that has changed along with the board was written for the new one.
		const isNewer = then && textOf(then.node.data?.prompt) !== text
		const prompt = isNewer ? text : then ? rewrite(text, then, place) : writeNew(text, place)
		if (prompt === text && !isFromTemplate) return node
		return { ...node, ...withData(node, { prompt, promptCountsEmpty: undefined }) }
	})
	return nodes.some((node, index) => node !== now.nodes[index]) ? nodes : now.nodes
}

function rewriteDrafts(now: WiredBoard, before: WiredBoard, nodeIds = Object.keys(usePrompts.getState())): void {
	if (!mayShiftNames(now, before)) return
	const rewritten = nodeIds.flatMap((nodeId) => {
		const prompt = usePrompts.getState()[nodeId]
		const text = prompt?.draft
		if (!text) return []
		const [then, place] = [placeOf(nodeId, before) ?? lastPlaces.get(nodeId), placeOf(nodeId, now)]
		if (then && !place) lastPlaces.set(nodeId, then)
		if (!then || !place || nodeId === composing?.nodeId || !mayMention(place.node, text)) return []
		const draft = rewrite(text, then, place)
		return draft === text ? [] : [[nodeId, { ...prompt, draft }]]
	})
	// One change for all of them, because each change stores every draft.
	if (rewritten.length > 0) usePrompts.setState(Object.fromEntries(rewritten))
}

/**
 * Remembers for each copy of a node what its prompt mentions. If a mentioned node was copied too, the copy is mentioned
 * instead.
 */
export function noteCopies(copyIds: ReadonlyMap<string, string>): void {
	for (const [id, copyId] of copyIds) {
		const place = placeOf(id, useCanvas.getState())
		const text = place && textOf(withDraft(place.node).data?.prompt)
		if (!text || !mayMention(place.node, text)) continue
		const prompt = recallPrompt(text, place)
		if (!prompt) continue
		const copy = inCopy(prompt, copyIds)
		copied.set(copyId, copy)
		rememberPrompt(copyId, copy)
	}
}

/** The nodes of a piece of a board, with prompts that mention the same pictures as far as the piece has them. */
export function withMentionsInPiece(piece: WiredBoard, whole: WiredBoard): CanvasNode[] {
	return piece.nodes.map((node) => {
		const [text, then] = [textOf(node.data?.prompt), placeOf(node.id, whole)]
		if (!text || !then || !mayMention(node, text)) return node
		const read = recallPrompt(text, then)
		return read ? { ...node, ...withData(node, { prompt: writeForPiece(read, placeOf(node.id, piece)!) }) } : node
	})
}

/**
 * Rewrites a text that was written for an earlier state of the board, such as a prompt that was being translated
 * meanwhile. The result mentions the same pictures on the present board.
 */
export function withMentionsOfNow(nodeId: string, text: string, writtenFor: WiredBoard): string {
	const [then, now] = [placeOf(nodeId, writtenFor), placeOf(nodeId, useCanvas.getState())]
	return then && now && mayMention(now.node, text) ? rewrite(text, then, now) : text
}

/** Whether a change of the board may change the names of references. The end of a drag can't, for example. */
const mayShiftNames = (now: WiredBoard, before: WiredBoard): boolean =>
	now.edges !== before.edges ||
	now.nodes.length !== before.nodes.length ||
	now.nodes.some((node, index) => !lendsAlike(node, before.nodes[index]!))

const lendsAlike = (a: CanvasNode, b: CanvasNode): boolean => a.data === b.data && a.type === b.type && a.id === b.id

function mayMention(node: CanvasNode, text: string): boolean {
	if (!text.includes('@') && !hasRemembered(node.id)) return false
	const kind = kindOfNode(node)
	return generationOf(kind) !== undefined && takesOf(kind.types[0]!).includes('image')
}

/**
 * The node with the wired nodes that its prompt may mention. Text nodes, for example, never give a file, so they are left
 * out. Typing there then doesn't read the prompts of all nodes that they are wired to.
 */
function placeOf(nodeId: string, { nodes, edges }: WiredBoard): Place | undefined {
	const { boxes } = boardIndex(nodes)
	const node = boxes.get(nodeId)?.node
	const wires = edgesByNode(edges).get(nodeId) ?? []
	const incoming = wires.filter(({ targetId }) => targetId === nodeId)
	const wired = incoming.flatMap(({ sourceId }) => boxes.get(sourceId)?.node ?? [])
	const sources = wired.filter((source) => lentKinds(source).length > 0)
	return node && { node, board: { nodes: sources, edges: incoming } }
}

function goesBySame({ node, board }: Place, other: Place): boolean {
	const [sources, others] = [board.nodes, other.board.nodes]
	const isSame =
		sources.length === others.length && sources.every((source, index) => lendsAlike(source, others[index]!))
	return isSame && node.data?.refFileIds === other.node.data?.refFileIds
}

function rewrite(text: string, then: Place, now: Place): string {
	if (goesBySame(then, now)) return text
	const prompt = recallPrompt(text, then)
	if (!prompt) return text
	const written = writePrompt(prompt, then, now)
	rememberPrompt(now.node.id, written)
	keepCaret(now.node.id, prompt, written)
	return textOfPrompt(written)
}

/** Corrects the mentions in the prompt of a new node. */
function writeNew(text: string, place: Place): string {
	const { id } = place.node
	const prompt = copied.get(id) ?? recallPrompt(text, place)
	copied.delete(id)
	if (!prompt) return text
	const written = writePrompt(prompt, place, place)
	rememberPrompt(id, written)
	return textOfPrompt(written)
}

/** Puts the rewritten text into the field before React does, because React would move the caret to the end. */
function keepCaret(nodeId: string, before: ReadPrompt, now: ReadPrompt): void {
	const field = document.activeElement
	if (!(field instanceof HTMLTextAreaElement) || !field.closest('.prompt-bar')) return
	if (useView.getState().focusedNodeId !== nodeId || field.value !== textOfPrompt(before)) return
	const { selectionStart, selectionEnd, selectionDirection } = field
	field.value = textOfPrompt(now)
	const [start, end] = [caretAfter(before, now, selectionStart), caretAfter(before, now, selectionEnd)]
	field.setSelectionRange(start, end, selectionDirection)
}
