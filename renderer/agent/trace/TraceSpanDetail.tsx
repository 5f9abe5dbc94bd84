/*
 * Shows one span in full as a stack of sections below each other. The span's known attributes are
 * pulled out and get sections of their own, while whatever else it carries is shown as JSON. Times
 * go through the helpers of `spanTimes`, and an error is put into the user's language before it is
 * shown or copied. A section without content is left out, so a plain span shows little more than
 * its facts.
 */
import type { TokenUsage, TraceSpan } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { CopyButton } from '../../frame/CopyButton'
import { Code, DetailSection, Fact, Facts, Figures } from '../../ui'
import { durationOf, formatDuration, formatSpanTime } from './spanTimes'

const STATUS_LOOKS = { ok: 'text-success-ink', error: 'text-destructive-ink', unset: 'text-muted-foreground' }

/**
 * Copied text and shown text both come from here, so they match, indentation included.
 */
const inWords = (value: unknown): string => JSON.stringify(value, null, 2)

/** The details of a span, such as its times, its attributes and its error. */
export function TraceSpanDetail({ span }: { span: TraceSpan }) {
	const { t, locale } = useLocale()
	const { id, parentId, status, startTime, events } = span
	// What is named here gets its own section, and `others` keeps the rest. An attribute that is
	// given a section must be taken out here too, or it appears twice.
	const { assistantText, thoughts, error, usage, ...others } = span.attributes
	// Stays `undefined` while the span runs, which shows a label in place of a time. An ended span
	// gets two decimals here, so 1234 ms reads "1.23s".
	const duration = durationOf(span)
	// Gives `false` for a value that isn't a string and '' for an empty one. React draws neither,
	// so no bare heading is left.
	const text = (title: string, value: unknown) =>
		typeof value === 'string' &&
		value && (
			<DetailSection title={title} control={<CopyButton text={value} />}>
				<Code>{value}</Code>
			</DetailSection>
		)
	const reason = error === undefined ? undefined : translateReason(String(error), locale)
	return (
		<div className="grid grid-cols-1 gap-4 border-t bg-muted/40 px-4 py-3.5">
			<DetailSection title={t('trace.detail.overview')}>
				<Facts>
					<Fact name="spanId">{id}</Fact>
					<Fact name={t('trace.detail.status')}>
						<span className={STATUS_LOOKS[status]}>{t(`trace.status.${status}`)}</span>
					</Fact>
					<Fact name={t('trace.detail.start')}>{formatSpanTime(startTime)}</Fact>
					<Fact name={t('trace.detail.duration')}>
						{duration === undefined ? t('trace.detail.running') : formatDuration(duration, 2)}
					</Fact>
					<Fact name="parentId">{parentId}</Fact>
				</Facts>
			</DetailSection>
			{usage !== undefined && <Usage usage={usage as TokenUsage} />}
			{text(t('trace.detail.reply'), assistantText)}
			{text(t('trace.detail.thoughts'), thoughts)}
			{Object.keys(others).length > 0 && text(t('trace.detail.attributes'), inWords(others))}
			{reason !== undefined && (
				<DetailSection title={t('trace.detail.error')} control={<CopyButton text={reason} />}>
					<p className="select-text whitespace-pre-wrap break-words text-destructive-ink">{reason}</p>
				</DetailSection>
			)}
			{events.length > 0 && (
				<DetailSection title={t('trace.detail.events', { count: events.length })}>
					<ol className="grid grid-cols-1 gap-2">
						{events.map(({ name, time, attributes }, index) => (
							<li key={index} className="grid grid-cols-1 gap-1">
								<div className="flex min-h-[26px] items-center gap-2 text-xs">
									<time className="text-muted-foreground tabular-nums">{formatSpanTime(time)}</time>
									<span className="mr-auto font-mono">{name}</span>
									{attributes && <CopyButton text={inWords(attributes)} />}
								</div>
								{attributes && <Code>{inWords(attributes)}</Code>}
							</li>
						))}
					</ol>
				</DetailSection>
			)}
		</div>
	)
}

/**
 * Uses `??`, so a count of 0 is shown as 0 and only a missing one as a dash.
 */
function Usage({ usage }: { usage: TokenUsage }) {
	const { t } = useLocale()
	return (
		<DetailSection title={t('trace.detail.usage')}>
			<Figures
				className="grid-cols-4"
				figures={[
					[t('trace.detail.usage.input'), usage.inputTokens ?? '—'],
					[t('trace.detail.usage.output'), usage.outputTokens ?? '—'],
					[t('trace.detail.usage.cache'), usage.cachedReadTokens ?? '—'],
					[t('trace.detail.usage.total'), usage.totalTokens ?? '—'],
				]}
			/>
		</DetailSection>
	)
}
