import { Clapperboard } from 'lucide-react'
import { useCallback, useLayoutEffect, useRef } from 'react'
import { useLocale } from '../core/locale'
import { EmptyState, Spinner } from '../ui'
import { BreakdownRail } from './BreakdownRail'
import { changeStoryNode } from './changeStoryNode'
import { LazyRow } from './LazyRow'
import { SceneBreakdownCard } from './SceneBreakdownCard'
import type { StageProps } from './StoryboardBoard'
import { shownScene } from './shownScene'
import { ToScriptButton } from './ToScriptButton'
import { useOutlineRows } from './useOutlineRows'
import { useShownChapter } from './useShownChapter'

const CARD_HEIGHT = 68
/** At least this much of an opened scene is visible. */
const PEEK_PX = 160

/** The scenes of the shown chapter; the active one with its shots. */
export function BreakdownStage({ node, storyboard }: StageProps) {
	const { t } = useLocale()
	const { records, roots, flat, isLoading, error } = storyboard
	const chapter = useShownChapter(node, roots)
	const rows = useOutlineRows(storyboard, chapter.shown)
	const activeScene = shownScene(node, records)
	const list = useRef<HTMLDivElement>(null)
	const toggled = useRef<{ header: HTMLElement; top: number }>(undefined)
	// biome-ignore lint/correctness/useExhaustiveDependencies: another scene is the reason to look
	useLayoutEffect(() => {
		const { current: scroller } = list
		const card = scroller?.querySelector<HTMLElement>('[data-active]')
		const { header, top = 0 } = toggled.current ?? {}
		toggled.current = undefined
		// `scrollIntoView` would move the canvas as well.
		if (scroller && header) scroller.scrollTop = header.offsetTop - Math.min(top, scroller.clientHeight - PEEK_PX)
		else if (scroller && card) scroller.scrollTop = card.offsetTop - scroller.offsetTop
	}, [activeScene])
	/**
	 * Opens or closes a scene, and notes where the pressed header is. If a scene further up closes, the effect above
	 * scrolls the list to make up for that.
	 */
	const toggle = useCallback(
		(scene: string | undefined, header: HTMLElement) => {
			toggled.current = { header, top: header.offsetTop - list.current!.scrollTop }
			changeStoryNode(node.id, { activeScene: scene })
		},
		[node.id],
	)

	if (records.length === 0) {
		if (isLoading) return <Spinner className="m-auto" />
		if (error) return null
		return (
			<EmptyState
				icon={<Clapperboard />}
				title={t('breakdown.empty', { stage: t('scriptNode.stage.script') })}
				action={<ToScriptButton nodeId={node.id} />}
				className="h-full"
			/>
		)
	}
	return (
		<div className="flex h-full gap-3">
			<BreakdownRail
				records={rows.flatMap(({ record }) => record ?? [])}
				roots={roots}
				flat={flat}
				activeScene={activeScene}
				chapter={chapter}
				onPickScene={(id) => changeStoryNode(node.id, { activeScene: id })}
			/>
			<div ref={list} className="min-w-0 flex-1 space-y-1.5 overflow-y-auto pr-1">
				{rows.map(({ key, record, title }) =>
					record ? (
						<LazyRow key={key} height={CARD_HEIGHT} eager={record.id === activeScene}>
							<SceneBreakdownCard
								nodeId={node.id}
								record={record}
								isActive={record.id === activeScene}
								onToggle={toggle}
							/>
						</LazyRow>
					) : (
						<h3 key={key} className="pt-2 font-semibold text-muted-foreground text-xs">
							{title}
						</h3>
					),
				)}
			</div>
		</div>
	)
}
