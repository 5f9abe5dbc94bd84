import type { JobRecord } from '#shared'
import { filledText } from './jobInput'

/** A picture or film that was made for a shot of a storyboard. */
export interface ShotResult {
	shotId: string
	imgIdx: number | null
	assetUrl: string
	createdAt: number
	/** What the picture had to show. Only jobs of earlier releases have it. */
	brief?: string
	/** The aspect ratio that was ordered. */
	ratio?: string
	/**
	 * The job's `origin` is `storyboard`. Pictures of such jobs reach their slots by the list of `PlacedPicture`s.
	 */
	isPlaced?: true
}

/** `undefined` for a job without a shot or without a file. */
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

/** A job that makes a film for a shot. */
export interface ShotFilm
	extends Pick<
		JobRecord,
		'status' | 'progress' | 'error' | 'vendorTaskId' | 'firstSubmitAt' | 'createdAt' | 'finishedAt'
	> {
	jobId: string
	shotId: string
	assetUrl?: string
	/** The URL of the film's first frame, or a placeholder while that is still being made. */
	frame?: string
	/** The id that all orders of one press share. */
	batch?: string
	/** The shot had no film when this one was ordered. */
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
