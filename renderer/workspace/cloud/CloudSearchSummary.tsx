/*
 * Sums up a search in one line: the number of matches, where they were looked for and how many
 * files were scanned. A badge marks a truncated search, and the links to widen or clear it appear
 * only if the parent passes their callbacks.
 */
import type { ReactNode } from 'react'
import { useLocale } from '../../core/locale'
import { Badge, LinkButton } from '../../ui'

interface CloudSearchSummaryProps {
	count: number
	scanned: number
	truncated: boolean
	/** The folder that was searched with all below it; null for the whole bucket. */
	scope: string | null
	onWidenScope?(): void
	onClear?(): void
}

export function CloudSearchSummary(props: CloudSearchSummaryProps) {
	const { count, scanned, truncated, scope, onWidenScope, onClear } = props
	const { t, locale } = useLocale()
	// An empty scope isn't the same as null: it names the root as the folder that was searched,
	// while null stands for the whole bucket.
	const where =
		scope === null
			? t('cloudTab.summary.bucket')
			: scope === ''
				? t('cloudTab.summary.root')
				: t('cloudTab.summary.scope', { prefix: scope })
	// The placeholder is passed as its own value, so it survives the translation. The real place
	// goes in after the split below, and digits in a folder name such as `2024/` aren't taken for
	// the count.
	const sentence = t('cloudTab.summary.foundIn') + t('cloudTab.summary.results', { count, where: '{where}' })
	const parts: Record<string, ReactNode> = {
		[count]: <b className="font-semibold text-foreground tabular-nums">{count}</b>,
		'{where}': <em className="text-foreground not-italic">{where}</em>,
	}
	// The capture group makes `split` keep the separators. `Found 1 result in {where}` becomes
	// `Found `, `1`, ` result in `, `{where}` and an empty string; `parts` replaces the second and
	// fourth, and the others stay plain text.
	return (
		<div className="flex flex-wrap items-center gap-x-3 gap-y-1 px-4 pb-2 text-muted-foreground text-xs">
			<span role="status">
				{sentence.split(/(\d+|\{where\})/).map((text) => (
					<span key={text}>{parts[text] ?? text}</span>
				))}
			</span>
			<span className="tabular-nums">{t('cloudTab.summary.scanned', { count: scanned.toLocaleString(locale) })}</span>
			{truncated && <Badge tone="neutral">{t('cloudTab.summary.truncated')}</Badge>}
			{onWidenScope && <LinkButton onClick={onWidenScope}>{t('cloudTab.summary.searchBucketCta')}</LinkButton>}
			{onClear && <LinkButton onClick={onClear}>{t('cloudTab.summary.clear')}</LinkButton>}
		</div>
	)
}
