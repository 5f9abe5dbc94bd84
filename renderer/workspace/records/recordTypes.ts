import { JOB_TYPES, type JobRecord, type JobType, wasCancelled } from '#shared'
import { useLocale } from '../../core/locale'

/** The types of jobs that can't be retried. Their work doesn't start in the queue, which only lists them. */
const NOT_RETRYABLE = new Set(['grid_merge', 'video_op', 'script_parse', 'publish'])

/** Only a failed job is tried again. */
export const canRetry = ({ type, status }: Pick<JobRecord, 'type' | 'status'>): boolean =>
	status === 'failed' && !NOT_RETRYABLE.has(type)

/** Whether the job was cancelled after the vendor had given it a `vendorTaskId`. The vendor may still charge for it. */
export const isCancelledLate = (job: Pick<JobRecord, 'status' | 'error' | 'vendorTaskId'>): boolean =>
	wasCancelled(job) && job.vendorTaskId !== undefined

/** The node that the job is for. Jobs that read a screenplay have a fixed text as `nodeId`, which isn't a node's id. */
export const nodeIdOf = ({ type, nodeId }: Pick<JobRecord, 'type' | 'nodeId'>): string | undefined =>
	type === 'script_parse' ? undefined : nodeId

const isOwnType = (type: string): type is JobType => (JOB_TYPES as readonly string[]).includes(type)

/** The name of a job type. Types of plugins are shown as they are, because the app can't translate them. */
export function useTypeName(type: string): string {
	const { t } = useLocale()
	return isOwnType(type) ? t(`records.type.${type}`) : type
}
