import { JOB_TYPES, type JobRecord, type JobType, wasCancelled } from '#shared'
import { useLocale } from '../../core/locale'

/** Their work begins elsewhere in the app: a record alone can't begin it again. */
const RUN_ONCE = new Set(['grid_merge', 'video_op', 'script_parse', 'publish'])

/** Only a failed job is tried again. */
export const canRetry = ({ type, status }: Pick<JobRecord, 'type' | 'status'>): boolean =>
	status === 'failed' && !RUN_ONCE.has(type)

/** Nobody wanted it any more when its vendor had taken it, and may ask for money. */
export const isCancelledLate = (job: Pick<JobRecord, 'status' | 'error' | 'vendorTaskId'>): boolean =>
	wasCancelled(job) && job.vendorTaskId !== undefined

/** Of a screenplay it names no node. */
export const nodeIdOf = ({ type, nodeId }: Pick<JobRecord, 'type' | 'nodeId'>): string | undefined =>
	type === 'script_parse' ? undefined : nodeId

const isOwnType = (type: string): type is JobType => (JOB_TYPES as readonly string[]).includes(type)

/** Plugins name their types themselves. */
export function useTypeName(type: string): string {
	const { t } = useLocale()
	return isOwnType(type) ? t(`records.type.${type}`) : type
}
