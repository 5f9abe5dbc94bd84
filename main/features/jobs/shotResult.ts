import type { JobRecord } from '#shared'
import { filledText } from './jobInput'

/** What was made for a shot of a storyboard. */
export interface ShotResult {
	shotId: string
	imgIdx: number | null
	assetUrl: string
	createdAt: number
	/** What the storyboard wanted of it. */
	brief?: string
	/** The shape that was asked for. */
	ratio?: string
	/** Its storyboard has ordered it, and puts it in its place by `PlacedPicture`. */
	isPlaced?: true
}

/** Nothing for a job without a shot or without a file. */
export function toShotResult({ input, result, createdAt, origin }: JobRecord): ShotResult | undefined {
	const { shotId, imgIdx, brief, ratio, chosenRatio } = input
	const assetUrl = Array.isArray(result?.assetUrls) ? (result.assetUrls[0] ?? result.assetUrl) : result?.assetUrl
	if (typeof shotId !== 'string' || !shotId || typeof assetUrl !== 'string' || !assetUrl) return undefined
	return {
		shotId,
		imgIdx: typeof imgIdx === 'number' ? imgIdx : null,
		assetUrl,
		createdAt,
		brief: filledText(brief),
		ratio: filledText(chosenRatio ?? ratio),
		...(origin === 'storyboard' && { isPlaced: true }),
	}
}

/** A film that was asked for a shot: how far it is, or what has become of it. */
export interface ShotFilm
	extends Pick<
		JobRecord,
		'status' | 'progress' | 'error' | 'vendorTaskId' | 'firstSubmitAt' | 'createdAt' | 'finishedAt'
	> {
	jobId: string
	shotId: string
	assetUrl?: string
	/** The picture that it begins with. */
	frame?: string
	/** The orders of one press. */
	batch?: string
	/** The shot had none when it was ordered. */
	isFirstFilm: boolean
}

export const toShotFilm = (job: JobRecord): ShotFilm => ({
	jobId: job.id,
	shotId: String(job.input.shotId),
	status: job.status,
	progress: job.progress,
	error: job.error,
	vendorTaskId: job.vendorTaskId,
	firstSubmitAt: job.firstSubmitAt,
	assetUrl: toShotResult(job)?.assetUrl,
	frame: filledText(job.input.imageAssetUrl),
	batch: filledText(job.input.batch),
	isFirstFilm: Boolean(job.input.isFirstFilm),
	createdAt: job.createdAt,
	finishedAt: job.finishedAt,
})
