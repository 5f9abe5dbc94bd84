/*
 * Draws the rail in one of three forms: a plain list of scenes if `flat` is set, the title and
 * scenes of the bound chapter if there is one, or else all chapters with the scenes under the
 * shown one. The scene buttons are built once in `BreakdownRail` and put into whichever form
 * applies. The caller holds the active scene and, in `chapter`, which chapter is shown or bound.
 * Only the folding of chapters is kept here.
 */
import { ChevronDown, ChevronRight } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { cn, type OutlineTreeItem } from '#shared'
import { useLocale } from '../core/locale'
import { Badge, Button, IconButton } from '../ui'
import { LazyRow } from './LazyRow'
import type { SceneRecord } from './sceneRecords'
import type { ShownChapter } from './useShownChapter'

interface BreakdownRailProps {
	/** The scenes of the shown chapter. */
	records: readonly SceneRecord[]
	/**
	 * The chapters. `bound`, `shown` and `collapsed` refer to them by their index in this array.
	 */
	roots: readonly OutlineTreeItem[]
	flat: boolean
	/**
	 * `undefined` while all scenes are shown together, which marks the button for that as the
	 * current one.
	 */
	activeScene: string | undefined
	chapter: ShownChapter
	onPickScene(id: string): void
	/** Shows all scenes together. `undefined` where that isn't possible. */
	onPickAll?(): void
}

/**
 * In pixels, and the same as `h-7` in `railButtonClass`: 7 * 4 = 28 at the usual font size. Change
 * both together, because `LazyRow` is given this height for a row.
 */
const BUTTON_HEIGHT = 28
const railButtonClass = (isActive: boolean): string =>
	cn(
		'flex h-7 w-full items-center gap-1.5 rounded-md px-2 text-left text-xs hover:bg-accent',
		isActive && 'bg-primary/15 text-primary-ink hover:bg-primary/20',
	)

/** The list in which the user picks a scene or a chapter. */
export function BreakdownRail(props: BreakdownRailProps) {
	const { records, roots, flat, activeScene, chapter, onPickScene, onPickAll } = props
	const { t } = useLocale()
	// `bound` is negative if no chapter is bound. `stale` is compared with `undefined` below, so
	// the warning also appears for an empty title.
	const { bound, shown, stale } = chapter
	const scenes = records.map((record) => (
		<LazyRow key={record.id} height={BUTTON_HEIGHT}>
			<SceneButton record={record} isActive={record.id === activeScene} onPick={onPickScene} />
		</LazyRow>
	))
	// `n` counts from 1, so a chapter without a title at index 2 is given the number 3.
	const titleOf = (index: number) => roots[index]?.title || t('storyboard.chapterFallback', { n: index + 1 })
	return (
		<nav className="w-42 in-[[role=dialog]]:w-62 shrink-0 space-y-1 overflow-y-auto pr-1">
			{onPickAll && (
				<button type="button" aria-current={!activeScene} onClick={onPickAll} className={railButtonClass(!activeScene)}>
					{t('shotsPane.allScenes')}
				</button>
			)}
			{flat ? (
				scenes
			) : bound >= 0 ? (
				<>
					<div className="flex items-center gap-1">
						<h3 className="min-w-0 flex-1 truncate font-semibold">{roots[bound]?.title || t('rail.thisChapter')}</h3>
						<UnbindButton onClick={chapter.unbind} />
					</div>
					{scenes}
				</>
			) : (
				<>
					{stale !== undefined && (
						<div className="space-y-1.5 rounded-md bg-warning/18 p-2 text-warning-ink text-xs">
							<p>{t('rail.stale', { title: stale })}</p>
							<UnbindButton onClick={chapter.unbind} />
						</div>
					)}
					<Chapters roots={roots} titleOf={titleOf} shown={shown} chapter={chapter}>
						{scenes}
					</Chapters>
				</>
			)}
		</nav>
	)
}

function UnbindButton({ onClick }: { onClick(): void }) {
	const { t } = useLocale()
	return (
		<Button size="sm" data-tooltip={t('rail.unbindHint')} onClick={onClick}>
			{t('rail.unbind')}
		</Button>
	)
}

interface ChaptersProps {
	roots: readonly OutlineTreeItem[]
	titleOf(index: number): string
	/**
	 * The index of the chapter that `children` belong to. If no chapter has this index, all are
	 * closed.
	 */
	shown: number
	chapter: ShownChapter
	/** The scenes of the shown chapter. */
	children: React.ReactNode
}

function Chapters({ roots, titleOf, shown, chapter, children }: ChaptersProps) {
	const { t } = useLocale()
	// Holds the folded chapters instead of the open ones, so a chapter is open when it is first
	// shown.
	const [collapsed, setCollapsed] = useState<readonly number[]>([])
	const shownChapter = useRef<HTMLDivElement>(null)
	// Scrolls up to the beginning of a newly shown chapter if that lies above the visible part.
	// biome-ignore lint/correctness/useExhaustiveDependencies: only when another one is shown
	useLayoutEffect(() => {
		// The chapters are returned without an element around them, so their parent is the
		// scrolling `nav`. A wrapper would break this. If no chapter is shown, `rail` is undefined
		// and nothing scrolls.
		const { parentElement: rail, offsetTop = 0 } = shownChapter.current ?? {}
		// The difference is the chapter's place within the rail. With offsets of 170 and 50 that
		// is 120: a rail scrolled to 300 goes back to 120, and one at 80 stays there.
		if (rail) rail.scrollTop = Math.min(rail.scrollTop, offsetTop - rail.offsetTop)
	}, [shown])
	// Forgets chapters that no longer exist, otherwise a chapter added later at the same index
	// would start folded. With 3 chapters left, [1, 4] becomes [1].
	useEffect(() => setCollapsed((known) => known.filter((index) => index < roots.length)), [roots.length])
	return roots.map(({ key }, index) => {
		const isShown = index === shown
		// Only the shown chapter can be open, because `children` holds the scenes of no other.
		const isOpen = isShown && !collapsed.includes(index)
		const toggle = () => {
			// Folding leaves the chapter shown. Unfolding another one also has to pick it, or it
			// would stay closed.
			setCollapsed(isOpen ? [...collapsed, index] : collapsed.filter((other) => other !== index))
			if (!isShown) chapter.pick(index)
		}
		return (
			<div key={key} ref={isShown ? shownChapter : undefined} className="space-y-1">
				<div className="flex items-center">
					<IconButton size="sm" label={t(isOpen ? 'rail.collapse' : 'rail.expand')} onClick={toggle}>
						{isOpen ? <ChevronDown /> : <ChevronRight />}
					</IconButton>
					<button
						type="button"
						aria-current={isShown}
						data-tooltip={t('rail.switchChapter')}
						onClick={() => chapter.pick(index)}
						className="min-w-0 flex-1 truncate rounded-sm px-1 py-0.5 text-left hover:bg-accent aria-[current=true]:font-semibold"
					>
						{titleOf(index)}
					</button>
					{isShown && (
						<Button size="sm" look="quiet" data-tooltip={t('rail.bindHint')} onClick={chapter.bind}>
							{t('rail.bind')}
						</Button>
					)}
				</div>
				{isOpen && children}
			</div>
		)
	})
}

interface SceneButtonProps {
	record: SceneRecord
	isActive: boolean
	onPick(id: string): void
}

/**
 * The place names the scene, or the heading if the place is empty. The `title` gives the whole
 * text where the line cuts it off, and the number at the end counts the shots.
 */
function SceneButton({ record: { id, code, place, heading, time, shots }, isActive, onPick }: SceneButtonProps) {
	const { t } = useLocale()
	// The muted colour is hard to read on the background of the active scene.
	const ink = isActive ? 'text-inherit' : 'text-muted-foreground'
	return (
		<button type="button" aria-current={isActive} onClick={() => onPick(id)} className={railButtonClass(isActive)}>
			<span className="font-medium tabular-nums">{code}</span>
			<span className="min-w-0 flex-1 truncate" title={place || heading}>
				{place || heading}
			</span>
			{time && (
				<span title={t('breakdown.sceneTime')}>
					<Badge className={ink}>{time}</Badge>
				</span>
			)}
			<span className={cn('tabular-nums', ink)}>{shots.length}</span>
		</button>
	)
}
