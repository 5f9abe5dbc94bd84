import type { JobRecord } from '#shared'
import { filledText, textsOf } from './jobInput'
import { columnsWithInput, type JobRow, partOfInput, rowToJob } from './jobRow'
import type { Prepare } from './jobsConnection'

/** A job that makes pictures for one place in a storyboard. */
export interface PlacedPicture
	extends Pick<JobRecord, 'status' | 'error' | 'vendorTaskId' | 'firstSubmitAt' | 'createdAt' | 'finishedAt'> {
	jobId: string
	/** Set if the place is a slot of a shot. `imgIdx` is `undefined` if that slot was deleted. */
	shotId?: string
	imgIdx?: number
	/** Set if the place belongs to an entity. Without `slot` it is the entity's cover. */
	entityId?: string
	slot?: string
	/** What the picture has to show. `jobsRouter.ts` explains `briefs`, `batch`, `shotMark` and `redrawn`. */
	briefs: string[]
	/** Only for covers: the prompt without the style. */
	prompt?: string
	/** The id that all orders of one press share. */
	batch?: string
	/** A hash of the shot's description at the time of the order. */
	shotMark?: string
	/** The URL of the first frame that the picture replaces. */
	redrawn?: string
	assetUrls: string[]
	/** The pictures were put in their place. They aren't put there again after the user has deleted them. */
	isTaken: boolean
}

const PLACE = ['shotId', 'imgIdx', 'entityId', 'slot']
const PROMPT_OF_COVER = `CASE WHEN json_extract(input, '$.entityId') <> '' AND json_extract(input, '$.slot') IS NULL
	THEN json_extract(input, '$.typedPrompt') END`
const COLUMNS = columnsWithInput([...PLACE, 'briefs', 'batch', 'shotMark', 'redrawn'], `'prompt', ${PROMPT_OF_COVER}`)

const PLACED = `
SELECT ${COLUMNS} FROM jobs JOIN (
	SELECT rowid AS found, row_number() OVER (PARTITION BY ${PLACE.map(partOfInput).join(', ')}, status ORDER BY created_at DESC) AS nth
	FROM jobs WHERE type = 'image_gen' AND origin = 'storyboard' AND json_extract(input, '$.projectId') = ?
) ON jobs.rowid = found
WHERE nth = 1 OR status IN ('queued', 'active') OR (status = 'completed' AND json_extract(result, '$.isTaken') IS NULL)
ORDER BY created_at DESC`

/**
 * The pictures that were ordered for a storyboard, newest first. For each place the list has the last job of each
 * status, all unfinished jobs, and the completed ones whose pictures aren't in their place yet.
 */
export const listPlacedPictures = (prepare: Prepare, projectId: string): PlacedPicture[] =>
	(prepare(PLACED).all(projectId) as JobRow[]).map((row) => toPlacedPicture(rowToJob(row)))

function toPlacedPicture({ id: jobId, input, result, ...job }: JobRecord): PlacedPicture {
	const { status, error, vendorTaskId, firstSubmitAt, createdAt, finishedAt } = job
	return {
		jobId,
		status,
		error,
		vendorTaskId,
		firstSubmitAt,
		createdAt,
		finishedAt,
		shotId: filledText(input.shotId),
		imgIdx: typeof input.imgIdx === 'number' ? input.imgIdx : undefined,
		entityId: filledText(input.entityId),
		slot: filledText(input.slot),
		briefs: textsOf(input.briefs),
		prompt: filledText(input.prompt),
		batch: filledText(input.batch),
		shotMark: filledText(input.shotMark),
		redrawn: filledText(input.redrawn),
		assetUrls: textsOf(result?.assetUrls),
		isTaken: result?.isTaken === true,
	}
}
