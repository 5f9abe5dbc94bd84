import type { Board, CanvasNode, NodeData, PlannedOp } from '#shared'
import type { ChainSlot } from '../../../jobs/chains/chainInput'
import { type JobInput, textOf, textsOf } from '../../../jobs/jobInput'
import type { Modality } from './generationInput'

type AssetKind = 'image' | 'video' | 'audio'
type Node = Pick<CanvasNode, 'type' | 'data'>

/** What the nodes that are wired into one have for it. */
export interface Upstream {
	/** What is made, by kind, in the order of wiring. */
	ready: Record<AssetKind, string[]>
	/** What is still being made. */
	pending: { jobId: string; kind: AssetKind }[]
	/** For the agent: what is of no use. */
	notes: string[]
}

/** What a proposal adds to the board. */
export interface Batch {
	ops: readonly PlannedOp[]
	/** The jobs that its nodes have got so far. */
	jobByNode: ReadonlyMap<string, string>
}

const ASSET_KINDS = new Map<string, AssetKind>([
	['image', 'image'],
	['video', 'video'],
	['audio', 'audio'],
	['asset_library', 'image'],
])

const imageOf = (data: NodeData): string | undefined =>
	textOf(data.imageUrl) ?? textOf(data.imageAssetUrl) ?? textOf(data.imagePath) ?? textsOf(data.assetUrls)[0]

/** The media that a node shows. */
export function nodeAssetOf({ type, data = {} }: Node): { url: string; kind: AssetKind } | undefined {
	const urls = { image: imageOf(data), video: textOf(data.videoUrl), audio: textOf(data.audioUrl) }
	const kinds = type === 'asset_library' ? (['image', 'video', 'audio'] as const) : [ASSET_KINDS.get(type)]
	for (const kind of kinds) {
		const url = kind && urls[kind]
		if (url) return { url, kind }
	}
	return undefined
}

const ENDED = new Set<unknown>(['done', 'completed', 'failed', 'error', 'cancelled'])

/** The job that the node waits for. */
export const inFlightJobId = (data: NodeData = {}): string | undefined =>
	ENDED.has(data.status) ? undefined : textOf(data.jobId)

/** An edge of the batch counts wherever it stands there, a job only when its node came before. */
export function resolveUpstream(
	targetId: string,
	board: Board | null,
	{ ops, jobByNode }: Batch = { ops: [], jobByNode: new Map() },
): Upstream {
	const upstream: Upstream = { ready: { image: [], video: [], audio: [] }, pending: [], notes: [] }
	const newEdges = ops.flatMap((op) => (op.op === 'add_edge' ? [op] : []))
	const newNodes = ops.flatMap((op) => (op.op === 'add_node' ? [{ ...op.node, id: op.id }] : []))
	const nodes = new Map([...(board?.nodes ?? []), ...newNodes].map((node) => [node.id, node]))
	for (const edge of [...(board?.edges ?? []), ...newEdges]) {
		if (edge.targetId !== targetId) continue
		const source = nodes.get(edge.sourceId)
		if (!source) {
			upstream.notes.push(`Edge target node ${edge.sourceId} does not exist, skipped`)
			continue
		}
		const label = source.label || source.id
		const kind = ASSET_KINDS.get(source.type)
		const asset = nodeAssetOf(source)
		const jobId = jobByNode.get(source.id) ?? inFlightJobId(source.data)
		if (asset) upstream.ready[asset.kind].push(asset.url)
		else if (!kind) upstream.notes.push(`Upstream "${label}" is a ${source.type} node, skipping auto-resolve`)
		else if (jobId) upstream.pending.push({ jobId, kind })
		else upstream.notes.push(`Upstream "${label}" has no asset yet`)
	}
	return upstream
}

/** The request with what is wired into the node. With `allRefs` no picture is a film's first frame. */
export function fillUpstreamInput(
	input: JobInput,
	modality: Modality,
	{ image, video, audio }: Upstream['ready'],
	allRefs: boolean,
): JobInput {
	if (image.length + video.length + audio.length === 0) return input
	const withRefs = (images: string[], more: JobInput = {}): JobInput => {
		const refAssetUrls = [...textsOf(input.refAssetUrls), ...images]
		return { ...input, ...more, ...(refAssetUrls.length > 0 && { refAssetUrls }) }
	}
	if (modality !== 'video') return withRefs(image)
	if (video.length + audio.length > 0 || allRefs) {
		const refVideoAssetUrls = [...textsOf(input.refVideoAssetUrls), ...video]
		const refAudioAssetUrls = [...textsOf(input.refAudioAssetUrls), ...audio]
		return withRefs(image, {
			mode: 'mref',
			...(refVideoAssetUrls.length > 0 && { refVideoAssetUrls }),
			...(refAudioAssetUrls.length > 0 && { refAudioAssetUrls }),
		})
	}
	if (input.flf === true) {
		const [first, last, ...others] = image
		const imageAssetUrl = textOf(input.imageAssetUrl) ?? first
		const lastImageAssetUrl = textOf(input.lastImageAssetUrl) ?? last
		const frames = { imageAssetUrl, ...(lastImageAssetUrl && { lastImageAssetUrl }) }
		return withRefs(others, { ...frames, mode: lastImageAssetUrl ? 'flf' : 'i2v' })
	}
	if (image.length === 0) return input
	const imageAssetUrl = textOf(input.imageAssetUrl) ?? image[0]
	return withRefs(
		image.filter((url) => url !== imageAssetUrl),
		{ imageAssetUrl, mode: 'i2v' },
	)
}

/** Where in the request what is still being made belongs. */
export function planWaitSlots(
	{ ready, pending }: Upstream,
	modality: Modality,
	{ flf, allRefs }: { flf: boolean; allRefs: boolean },
): ChainSlot[] {
	if (modality !== 'video')
		return pending.flatMap(({ jobId, kind }) =>
			kind === 'image' ? [{ waitJobId: jobId, fill: 'refAssetUrl' as const }] : [],
		)
	const areReferences =
		allRefs || ready.video.length + ready.audio.length > 0 || pending.some(({ kind }) => kind !== 'image')
	const frames: ChainSlot['fill'][] = []
	if (ready.image.length === 0) frames.push('imageAssetUrl')
	if (flf && ready.image.length < 2) frames.push('lastImageAssetUrl')
	const fillOf = (kind: AssetKind): ChainSlot['fill'] => {
		if (kind !== 'image') return kind === 'video' ? 'refVideoAssetUrl' : 'refAudioAssetUrl'
		return (!areReferences && frames.shift()) || 'refAssetUrl'
	}
	return pending.map(({ jobId, kind }) => ({ waitJobId: jobId, fill: fillOf(kind) }))
}
