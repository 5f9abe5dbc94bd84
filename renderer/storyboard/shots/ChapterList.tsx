/*
 * Draws a scrolling list of collapsible chapters, with a checkbox for each chapter and, where a
 * chapter is open, for each of its shots. The selection belongs to the caller: it arrives as a set
 * of shot ids, and a click hands a whole new set back through `onSelect`. Which chapters are open
 * is the only state kept here. `isSkipped` is asked on each render which shots can be ticked, and
 * the checkboxes leave skipped shots out, so the id of a skipped shot may stay in the set without
 * showing as ticked.
 */
import { ChevronRight } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge, Checkbox } from '../../ui'
import { LazyRow } from '../LazyRow'
import type { ChapterGroup, ChapterShot } from '../production/chapterTree'

/**
 * The height passed to `LazyRow` for a chapter's row. It fits only a closed chapter, while an open
 * one is also passed as `eager`.
 */
const CHAPTER_HEIGHT = 28

interface ChapterListProps {
	chapters: readonly ChapterGroup[]
	/** The key of the chapter that is open at first. */
	defaultChapterKey?: string
	isSkipped(shot: ChapterShot): boolean
	selected: ReadonlySet<string>
	/**
	 * Receives the complete selection, not the change, so the caller can store it as it is.
	 */
	onSelect(selected: ReadonlySet<string>): void
}

/** Shots with checkboxes, grouped by episode or scene. */
export function ChapterList({ chapters, defaultChapterKey, isSkipped, selected, onSelect }: ChapterListProps) {
	// `defaultChapterKey` counts only on the first render. A later change of it neither opens nor
	// closes a chapter.
	const [open, setOpen] = useState<readonly string[]>(defaultChapterKey ? [defaultChapterKey] : [])
	const toggleOpen = (key: string) =>
		setOpen(open.includes(key) ? open.filter((other) => other !== key) : [...open, key])
	/** Selects or deselects all these shots. */
	const set = (shots: readonly ChapterShot[], isIn: boolean) => {
		const ids = shots.map(({ shotId }) => shotId)
		// Builds on the whole selection, so ids of other chapters and of skipped shots survive.
		// The set absorbs duplicates: with {a, b} selected, adding [b, c] gives {a, b, c}, and
		// removing [b, c] gives {a}.
		onSelect(new Set(isIn ? [...selected, ...ids] : [...selected].filter((id) => !ids.includes(id))))
	}
	return (
		<div data-lazy-rows className="min-h-0 flex-1 space-y-1 overflow-y-auto rounded-md border p-1.5">
			{chapters.map((chapter) => {
				const selectable = chapter.shots.filter((shot) => !isSkipped(shot))
				// With 5 shots, 2 of them skipped and 1 of the rest selected, the chapter shows
				// 1/3 and a mixed checkbox. A click then selects all 3, because 1 < 3, and the
				// next click deselects them.
				const chosen = selectable.filter(({ shotId }) => selected.has(shotId)).length
				const isOpen = open.includes(chapter.chapterKey)
				return (
					<LazyRow key={chapter.chapterKey} height={CHAPTER_HEIGHT} eager={isOpen}>
						<div className="flex items-center gap-2 rounded-md px-1.5 py-1 hover:bg-accent">
							<Checkbox
								checked={chosen > 0 && (chosen === selectable.length || 'mixed')}
								disabled={selectable.length === 0}
								onChange={() => set(selectable, chosen < selectable.length)}
							>
								<span className="sr-only">{chapter.chapterLabel}</span>
							</Checkbox>
							<button
								type="button"
								aria-expanded={isOpen}
								onClick={() => toggleOpen(chapter.chapterKey)}
								className="flex min-w-0 flex-1 items-center gap-2 text-left"
							>
								<ChevronRight aria-hidden className={cn('transition-transform', isOpen && 'rotate-90')} />
								<span className="min-w-0 truncate font-medium">{chapter.chapterLabel}</span>
								{chosen > 0 && (
									<span className="text-primary-ink text-xs tabular-nums">
										{chosen}/{selectable.length}
									</span>
								)}
								<ChapterSummary shots={chapter.shots} selectable={selectable} />
							</button>
						</div>
						{isOpen &&
							chapter.shots.map((shot) => (
								<ShotLine
									key={shot.shotId}
									shot={shot}
									isSkipped={isSkipped(shot)}
									isSelected={selected.has(shot.shotId)}
									onChange={(isIn) => set([shot], isIn)}
								/>
							))}
					</LazyRow>
				)
			})}
		</div>
	)
}

interface ChapterSummaryProps {
	shots: readonly ChapterShot[]
	/** The shots that can be ordered. Only these need a first frame. */
	selectable: readonly ChapterShot[]
}

function ChapterSummary({ shots, selectable }: ChapterSummaryProps) {
	const { t } = useLocale()
	// The counts can overlap: a shot that has a video and is being filmed again is in both
	// `filmed` and `filming`.
	const filmed = shots.filter(({ hasVideo }) => hasVideo).length
	const filming = shots.filter(({ isFilming }) => isFilming).length
	const frameless = selectable.filter(({ hasFirstFrame }) => !hasFirstFrame).length
	// A count of zero leaves `false` here, which is filtered out before joining, so no separator
	// is left over. The number of shots stays even if it is 0.
	const parts = [
		t('storyboard.shots', { count: shots.length }),
		filmed > 0 && t('batch.withVideo', { count: filmed }),
		filming > 0 && t('batch.filming', { count: filming }),
		frameless > 0 && t('batch.needFrame', { count: frameless }),
	]
	return <span className="ml-auto shrink-0 text-muted-foreground text-xs">{parts.filter(Boolean).join(' · ')}</span>
}

interface ShotLineProps {
	shot: ChapterShot
	isSkipped: boolean
	isSelected: boolean
	onChange(isSelected: boolean): void
}

/**
 * `isSelected` can be true for a skipped shot, so the checkbox and the highlight test both flags.
 * Once the shot is no longer skipped, it appears ticked again if its id is still in the selection.
 */
function ShotLine({ shot, isSkipped, isSelected, onChange }: ShotLineProps) {
	const { t } = useLocale()
	return (
		<div
			className={cn('ml-6 flex items-center gap-2 rounded-md px-1.5 py-1', isSelected && !isSkipped && 'bg-primary/10')}
		>
			<Checkbox
				checked={isSelected && !isSkipped}
				disabled={isSkipped}
				onChange={onChange}
				className="min-w-0 flex-1 [&>label]:min-w-0 [&>label]:flex-1"
			>
				<span className="flex gap-2">
					<span className="shrink-0 text-muted-foreground tabular-nums">
						{t('batch.shot', { n: String(shot.index).padStart(2, '0') })}
					</span>
					<span className="truncate">{shot.label}</span>
				</span>
			</Checkbox>
			<ChapterShotStatusChip shot={shot} />
		</div>
	)
}

/**
 * The first match wins, so the order matters: a shot that is filmed again shows as rendering
 * although it has a video, and missing words are reported before an existing video or frame.
 */
function ChapterShotStatusChip({ shot }: { shot: ChapterShot }) {
	const { t } = useLocale()
	if (shot.isFilming) return <Badge tone="info">{t('shotStatus.rendering')}</Badge>
	if (shot.isWordless) return <Badge tone="warning">{t('chapter.needsWords')}</Badge>
	if (shot.hasVideo) return <Badge tone="success">{t('chapter.hasVideo')}</Badge>
	if (shot.hasFirstFrame) return <Badge tone="primary">{t('chapter.hasFrame')}</Badge>
	return <Badge tone="neutral">{t('chapter.needsFrame')}</Badge>
}
