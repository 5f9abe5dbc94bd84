import { type Board, isAssetUrl, linkPictures, type NodeData, type PlannedOp, picturesIn, referencesOf } from '#shared'
import type { Proposal } from '../agentTool'
import { mapTexts } from '../canvasText'

type Changes = Pick<Proposal, 'ops' | 'orders' | 'chains'>

/**
 * A misled agent could write what it has read into an address, whose server learns it as soon as the canvas loads that.
 * So whatever a proposal shows comes from the app, or is on the board already: pictures in texts become links
 * otherwise, and an address in a node's data, or of what a generation is to go by, is refused.
 */
export function withoutWebMedia({ ops, orders = [], chains = [] }: Changes, board: Board | null): Required<Changes> {
	const references = [...orders, ...chains].flatMap(({ input }) => referencesOf(input))
	const addresses = [...ops.flatMap((op) => addressesIn(dataOf(op))), ...references.filter(leadsOut)]
	const known = new Set(addresses.length > 0 ? board?.nodes.flatMap(({ data }) => addressesIn(data)) : [])
	const unknown = addresses.find((address) => !known.has(address))
	if (unknown) throw new Error(refusal(unknown.slice(0, 200)))
	// A board may have 10 MB.
	let shown: Set<string> | undefined
	const isKnown = (url: string) => {
		shown ??= new Set(textsIn(board).flatMap(picturesIn))
		return shown.has(url)
	}
	// What is ordered too: the canvas keeps the words that a sound speaks.
	return mapTexts({ ops, orders, chains }, (text) => linkPictures(text, isKnown)) as Required<Changes>
}

const refusal = (address: string): string =>
	`Nothing was proposed: "${address}" is on the web, and its server would learn whatever the address says. Ask the user to import the file themselves, then use it from the canvas.`

const dataOf = (op: PlannedOp): NodeData | undefined =>
	op.op === 'add_node' ? op.node.data : op.op === 'update_node' ? op.patch.data : undefined

/** What the canvas would load of a node: no words. A model may name more files, wherever it lies itself. */
const addressesIn = ({ text: _text, prompt: _prompt, spoken: _spoken, modelUrl, ...data }: NodeData = {}): string[] => [
	...textsIn(data).filter(leadsOut),
	...textsIn(modelUrl).filter((url) => !isAssetUrl(url)),
]

const textsIn = (value: unknown): string[] =>
	typeof value === 'string' ? [value] : Object.values(Object(value)).flatMap(textsIn)

/** Any page: all that matters is what leads away from it. */
const PAGE = 'http://page.invalid'

/** As browsers read it: `//host` and `\\host` lead out too. */
function leadsOut(text: string): boolean {
	if (!URL.canParse(text, PAGE)) return false
	const { protocol, origin } = new URL(text, PAGE)
	return /^https?:$/.test(protocol) && origin !== PAGE
}
