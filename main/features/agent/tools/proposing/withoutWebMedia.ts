import { type Board, isAssetUrl, linkPictures, type NodeData, type PlannedOp, picturesIn, referencesOf } from '#shared'
import type { Proposal } from '../agentTool'
import { mapTexts } from '../canvasText'

type Changes = Pick<Proposal, 'ops' | 'orders' | 'chains'>

/**
 * Keeps the canvas from loading new web addresses of a proposal. A misled agent could write private texts into such an
 * address, and its server would learn them. Pictures in texts become links. Addresses in a node's data and among the
 * references of a generation are refused. Addresses that the board already holds may stay.
 */
export function withoutWebMedia({ ops, orders = [], chains = [] }: Changes, board: Board | null): Required<Changes> {
	const references = [...orders, ...chains].flatMap(({ input }) => referencesOf(input))
	const addresses = [...ops.flatMap((op) => addressesIn(dataOf(op))), ...references.filter(leadsOut)]
	const known = new Set(addresses.length > 0 ? board?.nodes.flatMap(({ data }) => addressesIn(data)) : [])
	const unknown = addresses.find((address) => !known.has(address))
	if (unknown) throw new Error(refusal(unknown.slice(0, 200)))
	// The board's pictures are only collected if needed, because a board may have 10 MB.
	let shown: Set<string> | undefined
	const isKnown = (url: string) => {
		shown ??= new Set(textsIn(board).flatMap(picturesIn))
		return shown.has(url)
	}
	// The texts of orders are changed too, because the node of a spoken text stores that text as well.
	return mapTexts({ ops, orders, chains }, (text) => linkPictures(text, isKnown)) as Required<Changes>
}

const refusal = (address: string): string =>
	`Nothing was proposed: "${address}" is on the web, and its server would learn whatever the address says. Ask the user to import the file themselves, then use it from the canvas.`

const dataOf = (op: PlannedOp): NodeData | undefined =>
	op.op === 'add_node' ? op.node.data : op.op === 'update_node' ? op.patch.data : undefined

/**
 * The addresses that the canvas would load for a node. Its texts are left out, because `withoutWebMedia` turns the
 * pictures in them into links. The address of a 3-D model counts even if it isn't on the web, unless the model is a
 * file of the app, because a model may name further files.
 */
const addressesIn = ({ text: _text, prompt: _prompt, spoken: _spoken, modelUrl, ...data }: NodeData = {}): string[] => [
	...textsIn(data).filter(leadsOut),
	...textsIn(modelUrl).filter((url) => !isAssetUrl(url)),
]

const textsIn = (value: unknown): string[] =>
	typeof value === 'string' ? [value] : Object.values(Object(value)).flatMap(textsIn)

/** A made-up page to which relative addresses lead. */
const PAGE = 'http://page.invalid'

/** Whether a browser would read the text as an address on the web. `//host` and `\\host` are such addresses too. */
function leadsOut(text: string): boolean {
	if (!URL.canParse(text, PAGE)) return false
	const { protocol, origin } = new URL(text, PAGE)
	return /^https?:$/.test(protocol) && origin !== PAGE
}
