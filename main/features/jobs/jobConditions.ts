import type { JobListFilter } from '#shared'
import { IS_FOR_SHOT, IS_OF_PROJECTS } from './jobRow'

/** The search looks at the type, the error and the request, not at the result. */
const HOLDS_TEXT = "type || ' ' || coalesce(error, '') || ' ' || input LIKE ? ESCAPE '\\'"

/**
 * Condition of the job that has made a file. Results of other jobs may contain its URL too, for example among the files
 * that were skipped. `instr` comes first, because parsing the JSON of every result would take long.
 */
const HAS_MADE = `EXISTS (SELECT 1 FROM (SELECT ? AS url) WHERE instr(result, url) AND (
	json_extract(result, '$.assetUrl') = url OR url IN (SELECT value FROM json_each(result, '$.assetUrls'))
))`

/** Turns a filter into the `WHERE` clause of a statement, with its values. */
export function conditionsOf(filter: JobListFilter): { where: string; values: unknown[] } {
	const conditions: [string, unknown][] = [
		['status = ?', filter.status === 'all' ? undefined : filter.status],
		['type = ?', filter.type],
		['provider_id = ?', filter.providerId],
		['model_id = ?', filter.modelId],
		['node_id = ?', filter.nodeId],
		[IS_FOR_SHOT, filter.shotId],
		[IS_OF_PROJECTS, filter.projectIds && JSON.stringify(filter.projectIds)],
		[HAS_MADE, filter.assetUrl],
		['created_at >= ?', filter.timeFrom],
		['created_at < ?', filter.timeTo],
		[HOLDS_TEXT, filter.search && `%${filter.search.replace(/[\\%_]/g, '\\$&')}%`],
	]
	const given = conditions.filter(([, value]) => value !== undefined && value !== null && value !== '')
	return {
		where: given.length > 0 ? `WHERE ${given.map(([condition]) => condition).join(' AND ')}` : '',
		values: given.map(([, value]) => value),
	}
}
