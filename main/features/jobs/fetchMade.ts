import {
	type AdapterCallOptions,
	type AsyncMediaAdapter,
	type MediaBytes,
	type MediaResult,
	type PollResult,
	TemporaryError,
} from '#ai'
import { errorText } from '#shared'
import { assertMedia } from '../assets/assertMedia'
import type { StoredAsset } from '../assets/storeAsset'
import { isHevc } from './convertFetched'
import type { StepTools } from './stepTools'

/** What a vendor has made of an order. */
export interface Made extends Pick<MediaResult, 'costUsd' | 'refused' | 'lost'> {
	assets: StoredAsset[]
	/** At least one of the files is a film in H.265, which browsers can't show on many computers. */
	isHevc: boolean
	/** Why some of the ordered files will never arrive. */
	failure?: string
}

/**
 * Asks the vendor how far a task is. If it is done, its files are fetched and stored. `made` is `undefined` if it isn't
 * done, or if the files can't be fetched.
 */
export async function fetchIfDone(
	vendorTaskId: string,
	backend: AsyncMediaAdapter<unknown>,
	tools: StepTools,
): Promise<PollResult & { made?: Made }> {
	const options = { signal: tools.signal, hold: tools.hold }
	const answer = await backend.poll(vendorTaskId, options)
	if (answer.status !== 'succeeded') return answer
	// Only a few results are fetched at the same time, because hundreds may be done at once and each may be large. Web
	// accounts need no such limit, because each works on one order at a time.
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
		if (error instanceof TemporaryError) return { status: 'transient_error' as const, message }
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
