import type { JobRecord, JobStatus } from '#shared'
import { columnsWithInput, IS_OF_PROJECTS, IS_OF_SHOT, type JobRow, rowToJob, SHOT_ID } from './jobRow'
import type { Prepare } from './jobsConnection'

export interface ShotJobFilter {
	projectIds: readonly string[]
	type: string
	status?: JobStatus
	/** The URLs of the files that the storyboard has already. */
	taken: readonly string[]
}

const PARTS = ['shotId', 'imgIdx', 'brief', 'ratio', 'chosenRatio', 'imageAssetUrl', 'batch', 'isFirstFilm']
const COLUMNS = columnsWithInput(PARTS)

const MOST_OF_PLACE = 5
const PLACE = `${SHOT_ID}, json_extract(input, '$.imgIdx')`
const FILE = "coalesce(json_extract(result, '$.assetUrls[0]'), json_extract(result, '$.assetUrl'))"
const IS_UNTAKEN = `status = 'completed' AND ${FILE} NOT IN (SELECT value FROM json_each(?))`

const OF_SHOTS = `
SELECT ${COLUMNS} FROM jobs JOIN (
	SELECT rowid AS found, row_number() OVER (PARTITION BY ${PLACE} ORDER BY created_at DESC) AS nth
	FROM jobs WHERE type = ? AND status = coalesce(?, status) AND ${IS_OF_SHOT} AND ${IS_OF_PROJECTS}
) ON jobs.rowid = found
WHERE nth <= ${MOST_OF_PLACE} OR status IN ('queued', 'active') OR (${IS_UNTAKEN})
ORDER BY created_at DESC`

/**
 * The pictures or films that were ordered for the shots of a storyboard, newest first. Pages ask for them every few
 * seconds, so the list has only the five last jobs of each slot, all unfinished ones, and those whose files the
 * storyboard lacks.
 */
export function listJobsOfShots(prepare: Prepare, { projectIds, type, status, taken }: ShotJobFilter): JobRecord[] {
	const values = [type, status ?? null, JSON.stringify(projectIds), JSON.stringify(taken)]
	return (prepare(OF_SHOTS).all(values) as JobRow[]).map(rowToJob)
}
