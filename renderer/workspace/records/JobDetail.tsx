/*
 * Turns a job's id into a detail panel with the full record. JobDetail asks for the record over
 * IPC and hands it to JobFacts, which derives the duration and the error text and then lays out
 * the sections. The results come first, then the error if there is one, the key facts, the input
 * and the raw result.
 */
import { cn, delayOf, type JobRecord } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { CopyButton } from '../../frame/CopyButton'
import { MendLink } from '../../frame/windows/MendLink'
import { Code, DetailSection, Fact, Facts } from '../../ui'
import { ResultPreview } from './ResultPreview'

interface JobDetailProps {
	jobId: string
	/** The job's prompt, or else its type. Saved files are named after it. */
	name: string
}

/** Shows a job in detail, beginning with its results. */
export function JobDetail({ jobId, name }: JobDetailProps) {
	const job = useAnswer(queryOf(ipcClient.jobs.get, jobId)).data
	// Nothing is drawn until the record has arrived. The check also lets JobFacts rely on a
	// complete record.
	return job && <JobFacts job={job} name={name} />
}

/**
 * Indents by two spaces. The same text is shown and copied, so the user gets exactly what is on
 * the screen.
 */
const inWords = (value: unknown): string => JSON.stringify(value, null, 2)

function JobFacts({ job, name }: { job: JobRecord; name: string }) {
	const { t, locale } = useLocale()
	const { providerId, modelId, vendorTaskId, nodeId, attempts, startedAt, finishedAt, input, result, error } = job
	// Both times are in milliseconds. A start at 1000 and an end at 4500 give "3.5s". A job that
	// hasn't started or finished has no duration.
	const duration = startedAt && finishedAt ? `${((finishedAt - startedAt) / 1000).toFixed(1)}s` : undefined
	const reason = error && translateReason(error, locale)
	// A delayed job carries its reason in `error` too, so this switches the heading and leaves out
	// the red colour.
	const isDelayed = delayOf(job) !== undefined
	return (
		<div className="col-span-full grid grid-cols-1 gap-4 border-t bg-muted/40 px-3.5 py-3.5">
			<ResultPreview job={job} name={name} />
			{reason && (
				<DetailSection
					title={t(isDelayed ? 'records.status.delayed' : 'records.detail.error')}
					control={<CopyButton text={reason} />}
				>
					<p className={cn('select-text break-words', !isDelayed && 'text-destructive-ink')}>
						{reason}
						<MendLink why={error} />
					</p>
				</DetailSection>
			)}
			<DetailSection title={t('records.detail.overview')}>
				<Facts>
					<Fact name="providerId">{providerId}</Fact>
					<Fact name="modelId">{modelId}</Fact>
					<Fact name={t('records.detail.duration')}>{duration}</Fact>
					<Fact name="attempts">{attempts}</Fact>
					{nodeId && <Fact name="nodeId">{nodeId}</Fact>}
					{vendorTaskId && (
						<Fact name="vendorTaskId">
							<span className="-my-1.5 flex items-center gap-1">
								<span className="break-all">{vendorTaskId}</span>
								<CopyButton text={vendorTaskId} />
							</span>
						</Fact>
					)}
				</Facts>
			</DetailSection>
			<DetailSection title={t('records.detail.input')} control={<CopyButton text={inWords(input)} />}>
				<Code>{inWords(input)}</Code>
			</DetailSection>
			{result && (
				<DetailSection title={t('records.detail.result')} control={<CopyButton text={inWords(result)} />}>
					<Code>{inWords(result)}</Code>
				</DetailSection>
			)}
		</div>
	)
}
