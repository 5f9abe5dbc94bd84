import type { JobRecord } from '#shared'
import { filledText, textsOf } from './jobInput'
import { columnsWithInput, type JobRow, partOfInput, rowToJob } from './jobRow'
import type { Prepare } from './jobsConnection'

/** A picture that was ordered for a place of a storyboard: how far it is, or what has become of it. */
export interface PlacedPicture
	extends Pick<JobRecord, 'status' | 'error' | 'vendorTaskId' | 'firstSubmitAt' | 'createdAt' | 'finishedAt'> {
	jobId: string
	/** One of a shot: nothing for its slot once that was deleted. */
	shotId?: string
	imgIdx?: number
	/** One of a character, a place or a thing: its cover where no slot is named. */
	entityId?: string
	slot?: string
	/** What the storyboard wanted of it. */
	briefs: string[]
	/** Of a cover: what it was drawn from. */
	prompt?: string
	/** The orders of one press. */
	batch?: string
	/** What its shot was when it was ordered. */
	shotMark?: string
	/** The first frame in whose place it was ordered. */
	redrawn?: string
	assetUrls: string[]
	/** It has come to its place: what people delete there stays away. */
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

/** Newest first: of each place the last of each status, whatever is under way, and whatever has not come to its place. */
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
