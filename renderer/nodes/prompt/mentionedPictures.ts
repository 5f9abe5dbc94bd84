import { type Asset, type CanvasNode, lentTo, nodeDisplayName, pendingAssetUrl } from '#shared'
import { textsOf, unique } from '../nodeFields'
import { assetSoonOf, lentKinds, namedRefs, sourceNodes, type WiredNodes } from '../references/upstreamAssets'
import { MENTION } from './mentions'

/** A node and its board, of which only the wires to the node and the nodes at their other ends are needed. */
export interface Place {
	node: CanvasNode
	board: WiredNodes
}

/** A picture, film or sound that a prompt mentions. */
interface Mentioned {
	/** The ids of the nodes that the file comes from, and its URL if the user gave it to the node without a wire. */
	keys: string[]
	/** Replaces the mention in the text as long as the file has no name such as "Image1" for this node. */
	plainName: string
}

/** A prompt, and what its mentions stand for. */
export interface ReadPrompt {
	/** The whole text in pieces. Each mention is a piece of its own. */
	pieces: string[]
	/** What each piece mentions. `undefined` for pieces of plain text. */
	mentioned: (Mentioned | undefined)[]
	/**
	 * Whether the numbers in the mentions may also count empty wired nodes. An empty node could give a file, but has none
	 * and is making none.
	 */
	countsEmpty: boolean
}

export const textOfPrompt = ({ pieces }: ReadPrompt): string => pieces.join('')

/** The file that a node gives to others. For an empty node, a placeholder for the file that it may get. */
const assetOnceMade = (source: CanvasNode): Asset | undefined => {
	const [kind] = lentKinds(source)
	return assetSoonOf(source) ?? (kind && { assetUrl: pendingAssetUrl(source.id), kind })
}

/** The names of the files that the node's prompt can mention. A file's name is found by each of its keys. */
function namesAt({ node, board }: Place, countsEmpty: boolean): Map<string, string> {
	const lentOf = countsEmpty ? assetOnceMade : assetSoonOf
	const references = Object.values(namedRefs(node, board, lentOf)).flat()
	const names = new Map<string, string>()
	const add = (key: string, asset: Asset | undefined) => {
		const reference = references.find(({ assetUrl, kind }) => assetUrl === asset?.assetUrl && kind === asset?.kind)
		if (reference) names.set(key, reference.name)
	}
	for (const url of textsOf(node.data?.refFileIds)) add(url, { assetUrl: url, kind: 'image' })
	for (const source of sourceNodes(node.id, board)) add(source.id, lentTo(node, source, lentOf(source)))
	return names
}

/**
 * Finds out which files a text mentions. The numbers in its mentions may leave out empty wired nodes (`false` in
 * `countings`) or count them too (`true`). The first of the `countings` that explains every mention is used. If none
 * does, the result is `undefined`, and callers leave the text as it is. Empty nodes are counted first only for a new node
 * from a template, because the same text may mention others there.
 */
export function readPrompt(text: string, place: Place): ReadPrompt | undefined {
	const countings = place.node.data?.promptCountsEmpty ? [true, false] : [false, true]
	const pieces = text.split(MENTION)
	const isName = (index: number) => index % 2 === 1
	for (const countsEmpty of countings) {
		const names = [...namesAt(place, countsEmpty)]
		const mentioned = pieces.map((piece, index) => {
			const keys = isName(index) ? names.flatMap(([key, name]) => (name === piece ? [key] : [])) : []
			return keys.length > 0 ? { keys, plainName: plainNameAt(place, keys)! } : undefined
		})
		if (!mentioned.every((one, index) => one || !isName(index))) continue
		const written = pieces.map((piece, index) => (isName(index) ? `@${piece}` : piece))
		return { pieces: written, mentioned, countsEmpty }
	}
	return undefined
}

/** The name of the node that a file comes from. For a picture without a wire, that is the node itself. */
function plainNameAt({ node, board }: Place, keys: readonly string[]): string | undefined {
	const lender = board.nodes.find(({ id }) => keys.includes(id))
	const isItsOwn = textsOf(node.data?.refFileIds).some((url) => keys.includes(url))
	return lender ? nodeDisplayName(lender) : isItsOwn ? nodeDisplayName(node) : undefined
}

/** Rewrites a prompt for the node's present references. Mentions of missing files become plain names. */
export function writePrompt(prompt: ReadPrompt, then: Place, now: Place): ReadPrompt {
	const renewed = renewedPictures(then.node, now.node)
	const mentioned = prompt.mentioned.map(
		(one) =>
			one && {
				keys: one.keys.map((key) => renewed.get(key) ?? key),
				plainName: plainNameAt(then, one.keys) ?? one.plainName,
			},
	)
	return { ...prompt, pieces: piecesAt({ ...prompt, mentioned }, now), mentioned }
}

const nameOf = (keys: readonly string[], names: ReadonlyMap<string, string>): string | undefined =>
	keys.map((key) => names.get(key)).find((name) => name !== undefined)

/** The pieces of a prompt, with the names that the mentioned files have for this node now, or else plain names. */
function piecesAt({ pieces, mentioned, countsEmpty }: ReadPrompt, place: Place): string[] {
	const present = namesAt(place, false)
	const expected = countsEmpty ? namesAt(place, true) : present
	// If empty nodes are counted, a mention may get the name that another picture has at present, or another name than
	// its own picture has. An order would use the wrong picture or none, so empty nodes aren't counted then.
	const isMisleading = mentioned.some((one) => {
		if (!one) return false
		const [name, nameNow] = [nameOf(one.keys, expected), nameOf(one.keys, present)]
		return name !== nameNow && (nameNow !== undefined || [...present.values()].includes(name!))
	})
	const names = isMisleading ? present : expected
	return pieces.map((piece, index) => {
		const one = mentioned[index]
		const name = one && nameOf(one.keys, names)
		return name ? `@${name}` : (one?.plainName ?? piece)
	})
}

/** Whether the text has a plain name in place of a mention, because the mentioned file was missing. */
export const namesLost = ({ pieces, mentioned }: ReadPrompt): boolean =>
	mentioned.some((one, index) => one && one.plainName === pieces[index])

/** Whether the mentions in a prompt that was read earlier still have the right names for this node. */
export const isRightAt = (prompt: ReadPrompt, place: Place): boolean =>
	textOfPrompt(prompt) === piecesAt(prompt, place).join('')

/** The prompt for a copy of its node. If a mentioned node was copied too, the copy is mentioned instead. */
export const inCopy = (prompt: ReadPrompt, copyIds: ReadonlyMap<string, string>): ReadPrompt => ({
	...prompt,
	mentioned: prompt.mentioned.map((one) => one && { ...one, keys: one.keys.map((key) => copyIds.get(key) ?? key) }),
})

/**
 * Writes the prompt for a part of the board, such as a template. Mentioned pictures may be missing there, and users
 * will connect others in their place. Their mentions get numbers that none of the node's other references has.
 */
export function writeForPiece({ pieces, mentioned }: ReadPrompt, now: Place): string {
	// Templates are saved without generated pictures, so wired nodes count whether they have one or not.
	const names = namesAt(now, true)
	const taken = new Set(names.values())
	const written = mentioned.map((one) => one && nameOf(one.keys, names))
	const isMissing = (piece: string, index: number) =>
		mentioned[index] && !written[index] && piece !== mentioned[index].plainName
	const numbers = new Map<string, string>()
	for (const piece of unique(pieces.filter(isMissing)).sort((a, b) => a.localeCompare(b, 'en', { numeric: true }))) {
		const name = firstFree(piece.slice(1), taken)
		taken.add(name)
		numbers.set(piece, `@${name}`)
	}
	return pieces.map((piece, index) => (written[index] ? `@${written[index]}` : (numbers.get(piece) ?? piece))).join('')
}

function firstFree(name: string, taken: ReadonlySet<string>): string {
	const [, kind, number] = /^(\D+)(\d+)$/.exec(name)!
	return taken.has(name) ? firstFree(`${kind}${Number(number) + 1}`, taken) : name
}

/**
 * Maps old URLs to new ones, for pictures that the user gave to the node without a wire. A URL changes if the user
 * replaces the picture, or if the URL of a file in a bucket is renewed.
 */
function renewedPictures(then: CanvasNode, now: CanvasNode): Map<string, string> {
	const [old, current] = [textsOf(then.data?.refFileIds), textsOf(now.data?.refFileIds)]
	const added = current.filter((url) => !old.includes(url))
	const gone = old.filter((url) => !current.includes(url))
	return new Map(gone.slice(0, added.length).map((url, index) => [url, added[index]!]))
}

/**
 * Where the caret belongs after `now` has replaced `before` in the field. The caret stays beside the same letter, or
 * goes to the end of a mention that has changed around it.
 */
export function caretAfter(before: ReadPrompt, now: ReadPrompt, caret: number): number {
	let [start, moved] = [0, 0]
	for (const [index, piece] of before.pieces.entries()) {
		const written = now.pieces[index]!
		if (caret <= start + piece.length) return moved + (written === piece ? caret - start : written.length)
		start += piece.length
		moved += written.length
	}
	return moved
}
