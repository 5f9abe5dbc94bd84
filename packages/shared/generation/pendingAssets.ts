import type { CanvasNode } from '../canvas/board'
import type { NodeData } from '../canvas/nodeData'
import { textOf } from '../canvas/nodeFields'
import { definedOnly } from '../utils'
import { type Asset, lendsOf, lentBy } from './lends'
import { isReferenceField } from './markOf'

/** Stands in a request for what a job has yet to make. */
const PENDING = 'job:'

export const pendingAssetUrl = (jobId: string): string => PENDING + jobId
export const isPendingAsset = (url: string): boolean => url.startsWith(PENDING)

const ENDED = new Set<unknown>(['done', 'completed', 'failed', 'error', 'cancelled'])

/** The job that the node waits for. */
const inFlightJobId = (data: NodeData = {}): string | undefined =>
	ENDED.has(data.status) ? undefined : textOf(data.jobId)

/** What a node lends, or will: what it is making counts before what it still shows. */
export function lentSoon(
	source: Pick<CanvasNode, 'type' | 'data'>,
	jobId = inFlightJobId(source.data),
): Asset | undefined {
	// A library only shows files: what is made for it gets a node of its own.
	const [, kind] = lendsOf(source.type).find(([, kind]) => kind === source.type) ?? []
	return kind && jobId ? { assetUrl: pendingAssetUrl(jobId), kind } : lentBy(source)
}

/** A place in a job's request that waits for what another job makes. */
export interface ChainSlot {
	waitJobId: string
	fill: 'imageAssetUrl' | 'lastImageAssetUrl' | 'refImageUrl' | 'refAssetUrl' | 'refVideoAssetUrl' | 'refAudioAssetUrl'
	/** Its place among the references; at their end without one. */
	at?: number
}

/** Takes what is still to be made out of a request: each has a slot there. */
export function takeOutPending(request: object): { input: Record<string, unknown>; slots: ChainSlot[] } {
	const input: Record<string, unknown> = { ...request }
	const slots: ChainSlot[] = []
	for (const [name, value] of Object.entries(request)) {
		if (!isReferenceField(name)) continue
		const urls = [value].flat().map(String)
		const ready = urls.filter((url) => !isPendingAsset(url))
		if (ready.length === urls.length) continue
		input[name] = ready.length > 0 ? ready : undefined
		const fill = name.replace(/s$/, '') as ChainSlot['fill']
		for (const [at, url] of urls.entries())
			if (isPendingAsset(url)) slots.push({ waitJobId: url.slice(PENDING.length), fill, at })
	}
	return { input: definedOnly(input), slots }
}
