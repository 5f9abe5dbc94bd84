/*
 * Draws the candidates in reverse, so the last entry of `urls` comes first. Each label still
 * counts from the start of the list: of three candidates, the first button shown is number 3. The
 * component holds no choice of its own. A click only calls `onPick`, and the ring and badge move
 * once the caller passes a new `adopted`.
 */
import type { ReactNode } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { shapeOf } from '../ratio'

interface CandidatesProps {
	label: string
	urls: readonly string[]
	adopted: string | undefined
	ratio: string
	draw(url: string): ReactNode
	onPick(url: string): void
}

/** The candidates of a slot. The slot shows the one that the user clicks. */
export function Candidates({ label, urls, adopted, ratio, draw, onPick }: CandidatesProps) {
	const { t } = useLocale()
	// An empty list leaves no labelled group behind.
	if (urls.length === 0) return null
	return (
		// biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a grid
		<div role="group" aria-label={label} className="grid grid-cols-4 gap-1.5">
			{urls.toReversed().map((url, index) => (
				<button
					key={url}
					type="button"
					aria-label={`${label} ${urls.length - index}`}
					aria-pressed={url === adopted}
					onClick={() => onPick(url)}
					style={{ aspectRatio: shapeOf(ratio) }}
					className={cn('relative overflow-hidden rounded-md bg-muted', url === adopted && 'ring-2 ring-primary')}
				>
					{draw(url)}
					{url === adopted && (
						<span className="absolute inset-x-0 bottom-0 bg-primary text-center text-[11px] text-primary-foreground">
							{t('storyboard.selectedBadge')}
						</span>
					)}
				</button>
			))}
		</div>
	)
}
