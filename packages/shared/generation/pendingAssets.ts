import type { CanvasNode } from '../canvas/board'
import type { NodeData } from '../canvas/nodeData'
import { textOf } from '../canvas/nodeFields'
import { definedOnly } from '../utils'
import { isReferenceField } from './hashRequest'
import { type Asset, lendsOf, lentBy } from './lends'

/** A file that a job is still making has this prefix and the id of that job in place of its URL. */
const PENDING = 'job:'

export const pendingAssetUrl = (jobId: string): string => PENDING + jobId
export const isPendingAsset = (url: string): boolean => url.startsWith(PENDING)

const ENDED = new Set<unknown>(['done', 'completed', 'failed', 'error', 'cancelled'])

/** The job that the node waits for. */
const inFlightJobId = (data: NodeData = {}): string | undefined =>
	ENDED.has(data.status) ? undefined : textOf(data.jobId)

/** The file that a node lends to those that it is wired to. If a job is making a new file, that one counts. */
export function lentSoon(
	source: Pick<CanvasNode, 'type' | 'data'>,
	jobId = inFlightJobId(source.data),
): Asset | undefined {
	// `kind` is `undefined` for an `asset_library`, because the results of its jobs are put into nodes of their own.
	const [, kind] = lendsOf(source.type).find(([, kind]) => kind === source.type) ?? []
	return kind && jobId ? { assetUrl: pendingAssetUrl(jobId), kind } : lentBy(source)
}

/** A place in a job's request for a file that another job is still making. */
export interface ChainSlot {
	waitJobId: string
	fill: 'imageAssetUrl' | 'lastImageAssetUrl' | 'refImageUrl' | 'refAssetUrl' | 'refVideoAssetUrl' | 'refAudioAssetUrl'
	/** The position in the list of references. Without it the file is added at the end. */
	at?: number
}

/** Returns the request without the files that other jobs are still making, and a slot for each of these files. */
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
