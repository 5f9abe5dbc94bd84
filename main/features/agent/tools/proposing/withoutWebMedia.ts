import { type Board, isAssetUrl, linkPictures, type NodeData, type PlannedOp } from '#shared'
import { mapTexts } from '../canvasText'

/**
 * A misled agent could write what it has read into an address, whose server learns it as soon as the canvas loads that.
 * So whatever a proposal shows comes from the app, or is on the board already: pictures in texts become links
 * otherwise, and an address in a node's data is refused.
 */
export function withoutWebMedia(ops: PlannedOp[], board: Board | null): PlannedOp[] {
	const addresses = ops.flatMap((op) => addressesIn(dataOf(op)))
	const known = new Set(addresses.length > 0 ? board?.nodes.flatMap(({ data }) => addressesIn(data)) : [])
	const unknown = addresses.find((address) => !known.has(address))
	if (unknown) throw new Error(refusal(unknown.slice(0, 200)))
	// A board may have 10 MB.
	let written: string | undefined
	const isKnown = (picture: string) => {
		written ??= JSON.stringify(board)
		return written.includes(JSON.stringify(picture).slice(1, -1))
	}
	return mapTexts(ops, (text) => linkPictures(text, isKnown)) as PlannedOp[]
}

const refusal = (address: string): string =>
	`Nothing was proposed: "${address}" is on the web, and its server would learn whatever the address says. Ask the user to import the file themselves, then use it from the canvas.`

const dataOf = (op: PlannedOp): NodeData | undefined =>
	op.op === 'add_node' ? op.node.data : op.op === 'update_node' ? op.patch.data : undefined

/** What the canvas would load of a node. A model may name more files, wherever it lies itself. */
const addressesIn = ({ text: _text, prompt: _prompt, modelUrl, ...data }: NodeData = {}): string[] => [
	...textsIn(data).filter(leadsOut),
	...textsIn(modelUrl).filter((url) => !isAssetUrl(url)),
]

const textsIn = (value: unknown): string[] =>
	typeof value === 'string' ? [value] : Object.values(Object(value)).flatMap(textsIn)

/** Any page: all that matters is what leads away from it. */
const PAGE = 'http://page'

/** As browsers read it: `//host` and `\\host` lead out too. */
function leadsOut(text: string): boolean {
	if (!URL.canParse(text, PAGE)) return false
	const { protocol, origin } = new URL(text, PAGE)
	return /^https?:$/.test(protocol) && origin !== PAGE
}
