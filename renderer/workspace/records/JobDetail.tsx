import { type ReactNode, useEffect, useState } from 'react'
import type { JobRecord } from '#shared'
import { CopyButton } from '../../app/CopyButton'
import { ipcClient } from '../../app/ipcClient'
import { translateReason, useLocale } from '../../app/locale'
import { ResultPreview } from './ResultPreview'

/** All that is known of a job. */
export function JobDetail({ jobId }: { jobId: string }) {
	const [job, setJob] = useState<JobRecord | null>(null)
	useEffect(() => {
		ipcClient.jobs.get.invoke(jobId).then(setJob, () => {})
	}, [jobId])
	return job && <JobFacts job={job} />
}

const inWords = (value: unknown): string => JSON.stringify(value, null, 2)

function JobFacts({ job }: { job: JobRecord }) {
	const { t, locale } = useLocale()
	const { providerId, modelId, vendorTaskId, nodeId, attempts, startedAt, finishedAt, input, result, error } = job
	const duration = startedAt && finishedAt ? `${((finishedAt - startedAt) / 1000).toFixed(1)}s` : undefined
	const reason = error && translateReason(error, locale)
	return (
		<div className="grid gap-4 border-t bg-muted/40 px-3.5 py-3.5">
			<Section title={t('records.detail.overview')}>
				<dl className="grid select-text grid-cols-[auto_1fr] gap-x-4 gap-y-1 text-xs">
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
				</dl>
			</Section>
			{reason && (
				<Section title={t('records.detail.error')} control={<CopyButton text={reason} />}>
					<p className="select-text break-words text-destructive-ink">{reason}</p>
				</Section>
			)}
			<Section title={t('records.detail.input')} control={<CopyButton text={inWords(input)} />}>
				<Code>{inWords(input)}</Code>
			</Section>
			{result && (
				<Section title={t('records.detail.result')} control={<CopyButton text={inWords(result)} />}>
					<ResultPreview type={job.type} result={result} />
					<Code>{inWords(result)}</Code>
				</Section>
			)}
		</div>
	)
}

const Section = ({ title, control, children }: { title: string; control?: ReactNode; children: ReactNode }) => (
	<section className="grid gap-1.5">
		<div className="flex min-h-[26px] items-center justify-between">
			<h3 className="font-medium text-muted-foreground text-xs uppercase tracking-wide">{title}</h3>
			{control}
		</div>
		{children}
	</section>
)

const Fact = ({ name, children }: { name: string; children: ReactNode }) => (
	<>
		<dt className="text-muted-foreground">{name}</dt>
		<dd className="min-w-0 break-words tabular-nums">{children ?? '—'}</dd>
	</>
)

const Code = ({ children }: { children: string }) => (
	<pre className="max-h-56 select-text overflow-auto whitespace-pre-wrap break-words rounded-md border bg-background px-2.5 py-2 font-mono text-xs">
		{children}
	</pre>
)
