import {
	type AdapterCallOptions,
	type AsyncMediaAdapter,
	type MediaBytes,
	type MediaResult,
	PassingError,
	type PollResult,
} from '#ai'
import { errorText } from '#shared'
import { assertMedia } from '../assets/assertMedia'
import type { StoredAsset } from '../assets/storeAsset'
import { isHevc } from './convertFetched'
import type { StepTools } from './stepTools'

/** What a vendor has made of an order. */
export interface Made extends Pick<MediaResult, 'costUsd' | 'refused' | 'lost'> {
	assets: StoredAsset[]
	/** Some are films that browsers can't show on many computers. */
	isHevc: boolean
	/** Why others will never come. */
	failure?: string
}

/** How far the task is; with its files when it is done, or why they can't be had. */
export async function askFor(
	vendorTaskId: string,
	backend: AsyncMediaAdapter<unknown>,
	tools: StepTools,
): Promise<PollResult & { made?: Made }> {
	const options = { signal: tools.signal, hold: tools.hold }
	const answer = await backend.poll(vendorTaskId, options)
	if (answer.status !== 'succeeded') return answer
	// Hundreds may be done at once, and each may be large. Web accounts take their time, but one at a time by themselves.
	const inTurn: StepTools['inTurn'] = backend.waitsItsTurn ? (task) => task() : tools.inTurn
	return await inTurn(async () => {
		const fetched = await fetchFiles(vendorTaskId, backend, options)
		if (!fetched.files) return fetched
		const { files, ...made } = fetched
		const assets = await Promise.all(files.map(({ bytes, mimeType }) => tools.storeAsset(bytes, mimeType)))
		return { ...answer, made: { ...made, assets, isHevc: files.some(({ bytes }) => isHevc(bytes)) } }
	})
}

async function fetchFiles(vendorTaskId: string, backend: AsyncMediaAdapter<unknown>, options: AdapterCallOptions) {
	try {
		const made = await backend.fetchResult(vendorTaskId, options)
		const { bytes, mimeType, more = [], costUsd, refused, lost = 0 } = made
		const all: MediaBytes[] = [{ bytes, mimeType }, ...more]
		const files = all.filter((file) => !faultOf(file))
		if (files.length === 0) throw faultOf(all[0]!)
		const failure = made.failure ?? all.map(faultOf).find(Boolean)
		const why = failure === undefined ? undefined : errorText(failure)
		return { files, costUsd, refused, failure: why, lost: lost + all.length - files.length }
	} catch (error) {
		const message = errorText(error)
		if (error instanceof PassingError) return { status: 'transient_error' as const, message }
		return { status: 'failed' as const, message, error, task: 'lost' as const }
	}
}

function faultOf(file: MediaBytes): unknown {
	try {
		assertMedia(file)
	} catch (error) {
		return error
	}
}
