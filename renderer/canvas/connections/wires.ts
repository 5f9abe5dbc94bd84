import { type AssetKind, type BuiltinType, type CanvasNode, isBuiltinType, lendsOf, lentTo } from '#shared'
import { translateStored } from '../../core/locale'
import { mediaKindOfType } from '../registry/nodeRegistry'

/**
 * For each type of media node, the types of wired nodes that it uses. An asset library counts as a node with the kind
 * of file that it holds.
 */
const TAKES = {
	prompt: [],
	image: ['image', 'style'],
	video: ['image', 'video', 'audio', 'style'],
	audio: [],
	gen_music: [],
	model3d: ['image', 'style'],
	ngrid_image: ['image', 'style'],
	video_composite: ['image', 'video', 'audio', 'gen_music', 'script'],
	script: ['prompt', 'image', 'style'],
	style: ['image'],
	asset_library: [],
	publish: ['image', 'video'],
} as const satisfies Partial<Record<BuiltinType, readonly BuiltinType[]>>

type MediaType = keyof typeof TAKES

/**
 * The kinds of files that these nodes put into new nodes beside themselves. `whyOnlyLine` tells the user to wire those.
 */
export const MAKES_BESIDE: Partial<Record<MediaType | 'plugin', readonly AssetKind[]>> = {
	ngrid_image: ['image'],
	video_composite: ['video', 'image'],
	gen_music: ['audio'],
}

const isMediaType = (type: string): type is MediaType => Object.hasOwn(TAKES, type)

export const takesOf = (type: string): readonly string[] => (isMediaType(type) ? TAKES[type] : [])

/**
 * The built-in type that a node counts as. A plugin's node counts as the image, video or audio node that it is drawn
 * as, or else as `plugin`.
 */
const drawnType = (type: string): string =>
	isBuiltinType(type) || type === 'frame' ? type : (mediaKindOfType(type) ?? 'plugin')

/**
 * Says why a wire is only a line on the board, because the target uses nothing from the source. `undefined` for a wire
 * that has an effect, and for wires that aren't checked, such as those of flow charts and those to a plugin's node.
 */
export function whyOnlyLine({ type, data }: Pick<CanvasNode, 'type' | 'data'>, target: Pick<CanvasNode, 'type'>) {
	const source = { type: drawnType(type), data }
	if (!(isMediaType(source.type) || source.type === 'plugin') || !isMediaType(target.type)) return undefined
	const lent = lentTo(target, source)?.kind
	// An asset library that is still empty may get a file of any kind.
	const kinds = lent ? [lent] : lendsOf(source.type).map(([, kind]) => kind)
	const taken = takesOf(target.type)
	if (taken.includes(source.type) || kinds.some((kind) => taken.includes(kind))) return undefined
	const { made: results, assetUrl, assetUrls } = source.data ?? {}
	const isEmpty = !lent && !results && !assetUrl && !assetUrls
	if (isEmpty && takesOf(source.type).includes(target.type)) return translateStored('connection.line.reversed')
	const made = MAKES_BESIDE[source.type]?.find((kind) => taken.includes(kind))
	if (made) return translateStored(`connection.line.made.${made}`)
	return translateStored('connection.line.unread', {
		source: translateStored(`connection.line.${lent ?? source.type}`),
		target: translateStored(`connection.line.${target.type}`),
	})
}
