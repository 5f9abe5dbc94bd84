/*
 * Draws one job as a row that unfolds into its details and offers to locate, cancel, retry or edit
 * it. The list owns which row is expanded, while the row itself holds only the record that is
 * being edited. Cancel, retry and edit all go through `act`, which calls `onChanged` once the
 * request has settled, whether it succeeded or not. Locating changes nothing in the job and
 * therefore bypasses it.
 */
import { useState } from 'react'
import { cn, delayOf, errorText, hasEnded, type JobRecord, type JobStatus, type JobSummary, jobPhase } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { formatDollars } from '../../core/formatDollars'
import { ipcClient } from '../../core/ipcClient'
import { knownName, translateReason, useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import { QuotedPrice } from '../../nodes/overlay/OrderPrice'
import { Badge, Button, ignoreSecondClick, Progress, toast } from '../../ui'
import { JobDetail } from './JobDetail'
import { RetryJobDialog } from './RetryJobDialog'
import { canRetry, isCancelledLate, nodeIdOf, useTypeName } from './recordTypes'

/**
 * As a Record over JobStatus, this fails to compile if a status has no tone. The table is only
 * consulted for jobs that are neither delayed nor cancelled late, because those two get badges of
 * their own.
 */
const TONES: Record<JobStatus, 'neutral' | 'info' | 'success' | 'danger'> = {
	queued: 'neutral',
	active: 'info',
	completed: 'success',
	failed: 'danger',
}

/**
 * Equals the `size-10` of the image below, which is 40 pixels at the default font size. Change
 * both together.
 */
const PICTURE_PX = 40

interface JobRecordRowProps {
	job: JobSummary
	/**
	 * Held by the list and not by the row, so that opening one row can close another.
	 */
	isExpanded: boolean
	onToggle(): void
	/** Called after the user has cancelled, retried or edited the job. */
	onChanged(): void
}

/** One job of the list, with what can be done about it. */
export function JobRecordRow({ job, isExpanded, onToggle, onChanged }: JobRecordRowProps) {
	const { t, locale } = useLocale()
	const typeName = useTypeName(job.type)
	// The full record that is being edited. The dialog is open exactly as long as this is set,
	// even if the row is folded.
	const [edited, setEdited] = useState<JobRecord>()
	// The defaults make a missing model show as a dash and a missing cost show no badge. `prompt`
	// gets none, because the name of saved files falls back to the type's name only if it is
	// undefined.
	const { id, status, shotId, prompt, pictureUrl, modelId = '', progress, costUsd = 0, createdAt } = job

	const nodeId = nodeIdOf(job)
	// Takes precedence over the other badges: first a delay, then a late cancellation, then the
	// plain status.
	const delay = delayOf(job)
	// At medium widths the prompt has a line of its own, and the cells with this class span both lines.
	const besideBoth = prompt && 'md:row-[1/span_2] xl:row-auto'

	/** Errors aren't shown here, because the list is loaded again and shows the new state of the job. */
	const act = (action: Promise<unknown>) => void action.catch(() => {}).then(onChanged)
	/** A retry that is refused leaves the job as it was, so the reason has to be shown. */
	const sayWhy = (error: unknown) => toast(translateReason(errorText(error), locale), 'warning')
	// A known node is focused directly. Otherwise the main process is first asked for the place of
	// the job's shot, and its answer is passed on as it is. A failed call becomes null and then an
	// empty object, so failures and nodes that no longer exist end in the same warning. The text
	// depends on whether a node or a shot was looked for.
	const locate = async () => {
		const place = nodeId ? { nodeId } : await ipcClient.jobs.findShot.invoke({ id }).catch(() => null)
		const { found } = (place && (await ipcClient.canvas.focusNode.invoke(place).catch(() => null))) ?? {}
		if (!found) toast(t(nodeId ? 'records.locate.gone' : 'records.locate.shotGone'), 'warning')
	}
	// The row only has a summary, but the dialog needs the job's input, so the full record is
	// fetched first. If there is no such job any more, null becomes undefined and no dialog opens.
	const edit = () => act(ipcClient.jobs.get.invoke(id).then((job) => setEdited(job ?? undefined)))
	// Without `input` the job is repeated as it was, and with it the edited input from the dialog
	// is used. `sayWhy` has to be attached before `act` gets the promise, since `act` swallows
	// errors. The list is loaded again after a refusal too.
	const retry = (input?: JobRecord['input']) =>
		act((input ? ipcClient.jobs.retryWithInput.invoke({ id, input }) : ipcClient.jobs.retry.invoke(id)).catch(sayWhy))

	// The keys below contain `attempts`, and that of the details also the phase. When a job is
	// retried or moves on, React therefore discards the old details and price and mounts new ones,
	// instead of keeping those of the previous attempt.
	return (
		<li className="col-span-full grid-cols-subgrid border-border border-b last:border-b-0 md:grid">
			<div className="relative col-span-full flex min-h-11 grid-cols-subgrid flex-wrap items-center gap-x-3 gap-y-1 px-3.5 py-1.5 transition-colors hover:bg-accent/50 md:grid md:justify-items-start">
				<div className={cn('w-full items-center gap-3 md:contents', prompt || pictureUrl ? 'flex' : 'hidden')}>
					<div className={cn('shrink-0 max-md:empty:hidden', besideBoth)}>
						{pictureUrl && (
							<img
								src={thumbnailUrl(pictureUrl, PICTURE_PX, { isRecord: true })}
								alt=""
								loading="lazy"
								onError={({ currentTarget }) => currentTarget.classList.add('invisible')}
								className="size-10 rounded-md bg-muted object-cover"
							/>
						)}
					</div>
					<p className="line-clamp-2 min-w-0 break-words max-xl:empty:hidden md:col-[2/-2] xl:col-auto">{prompt}</p>
				</div>
				<button
					type="button"
					aria-expanded={isExpanded}
					aria-description={prompt}
					onClick={onToggle}
					// The ::after covers the row, so that a click anywhere opens it. The row itself can't be a button, because it
					// contains other buttons.
					className="scroll-mt-24 truncate text-left font-medium outline-none max-md:w-16 after:absolute after:inset-0 focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
				>
					{typeName}
				</button>
				{delay ? (
					<span data-tooltip={translateReason(delay, locale)} className="relative">
						<Badge tone="warning">{t('records.status.delayed')}</Badge>
					</span>
				) : isCancelledLate(job) ? (
					<Badge tone="neutral">{t('records.status.cancelledLate')}</Badge>
				) : (
					<Badge tone={TONES[status]}>{t(`records.status.${status}`)}</Badge>
				)}
				<span className="min-w-24 max-w-full flex-1 truncate">{knownName(modelId, locale) || '—'}</span>
				<Badge className="justify-self-end max-md:empty:hidden">{costUsd > 0 && `$${formatDollars(costUsd)}`}</Badge>
				<time className="text-muted-foreground text-xs tabular-nums">{new Date(createdAt).toLocaleString(locale)}</time>
				<div
					onClickCapture={ignoreSecondClick}
					className={cn('relative flex flex-wrap gap-1 md:-col-end-1 md:max-w-44 xl:max-w-none', besideBoth)}
				>
					{(nodeId ?? shotId) && (
						<Button size="sm" look="quiet" data-tooltip={t('records.locate.tooltip')} onClick={() => void locate()}>
							{t('records.locate')}
						</Button>
					)}
					{!hasEnded(job) && (
						<Button size="sm" look="quiet" onClick={() => act(ipcClient.jobs.cancel.invoke(id))}>
							{t('records.cancel')}
						</Button>
					)}
					{canRetry(job) && (
						<>
							<div className="flex min-w-0 items-center">
								<Button size="sm" look="quiet" data-tooltip={t('records.retry.tooltip')} onClick={() => retry()}>
									{t('records.retry')}
								</Button>
								<RetryPrice key={job.attempts} jobId={id} />
							</div>
							<Button size="sm" look="quiet" data-tooltip={t('records.edit.tooltip')} onClick={edit}>
								{t('records.edit')}
							</Button>
						</>
					)}
				</div>
				{status === 'active' && (
					<Progress label={t('records.status.active')} value={progress} className="absolute inset-x-0 bottom-0 h-0.5" />
				)}
			</div>
			{isExpanded && <JobDetail key={`${jobPhase(job)} ${job.attempts}`} jobId={id} name={prompt ?? typeName} />}
			{edited && <RetryJobDialog job={edited} onClose={() => setEdited(undefined)} onSubmit={retry} />}
		</li>
	)
}

/**
 * A component of its own, because hooks can't be called conditionally: the price is only asked for
 * in rows that offer a retry.
 */
function RetryPrice({ jobId }: { jobId: string }) {
	const { data } = useAnswer(queryOf(ipcClient.jobs.estimateRetry, jobId))
	return <QuotedPrice quote={data} className="truncate" />
}
