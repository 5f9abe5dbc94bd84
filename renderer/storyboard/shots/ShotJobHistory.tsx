/*
 * Lists the jobs of one shot, each with a coloured dot, its type, its state and a line of details.
 * The jobs come from `useShotJobs`, and an empty list gives way to a hint.
 */
import { translateReason, useLocale } from '../../core/locale'
import { MendLink } from '../../frame/windows/MendLink'
import { SHOT_JOB_STATUS_BADGES, SHOT_JOB_TYPE_KEYS } from '../shotStatus'
import { relativeTime, type ShotJobRow, useShotJobs } from './useShotJobs'

/** What was made for a shot, and what went wrong. */
export function ShotJobHistory({ shotId }: { shotId: string }) {
	const { t } = useLocale()
	const jobs = useShotJobs(shotId)
	if (jobs.length === 0) return <p className="text-muted-foreground">{t('storyboard.noHistoryHint')}</p>
	return (
		<ol className="space-y-2">
			{jobs.map((job) => (
				<JobEntry key={job.id} job={job} />
			))}
		</ol>
	)
}

/**
 * Asks for own properties only, so that a type such as "toString" doesn't pass as known. An
 * unknown type is shown as it stands.
 */
const isKnownType = (type: string): type is keyof typeof SHOT_JOB_TYPE_KEYS => Object.hasOwn(SHOT_JOB_TYPE_KEYS, type)

function JobEntry({ job }: { job: ShotJobRow }) {
	const { t, locale } = useLocale()
	const { type, status, fileIds, error, delay, modelId, finishedAt, createdAt } = job
	// A failed job gives its error as the reason, any other job its delay. If there is one, it
	// takes the place of the facts.
	const trouble = status === 'failed' ? error : delay
	const badge = SHOT_JOB_STATUS_BADGES[status]
	// The time is that of the end, or of the creation while the job has no end. Missing parts are
	// dropped together with their separator, and a dash stands for no facts at all.
	const facts = [modelId, relativeTime(finishedAt ?? createdAt)].filter(Boolean).join(' · ') || '—'
	return (
		<li className="flex gap-2">
			<span aria-hidden className="mt-1.5 size-1.5 shrink-0 rounded-full" style={{ background: badge.dot }} />
			<div className="min-w-0">
				<div>
					{isKnownType(type) ? t(SHOT_JOB_TYPE_KEYS[type]) : type} · {t(delay ? 'shotStatus.delayed' : badge.key)}
					{fileIds.length > 1 && t('storyboard.imageCountSuffix', { count: fileIds.length })}
				</div>
				<div className="select-text break-words text-muted-foreground text-xs">
					{trouble ? translateReason(trouble, locale) : facts}
					<MendLink why={trouble} />
				</div>
			</div>
		</li>
	)
}
