import { Clapperboard } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useLocale } from '../core/locale'
import { Button, EmptyState, Spinner } from '../ui'
import { BreakdownRail } from './BreakdownRail'
import { changeStoryNode } from './changeStoryNode'
import { LazyRow } from './LazyRow'
import { SceneBreakdownCard } from './SceneBreakdownCard'
import type { StageProps } from './StoryboardBoard'
import { shownScene } from './shownScene'
import { useOutlineRows } from './useOutlineRows'
import { useShownChapter } from './useShownChapter'

const CARD_HEIGHT = 68

/** The scenes of the shown chapter; the active one with its shots. */
export function BreakdownStage({ node, storyboard }: StageProps) {
	const { t } = useLocale()
	const { records, roots, flat, isLoading, error } = storyboard
	const chapter = useShownChapter(node, roots, flat)
	const rows = useOutlineRows(storyboard, chapter.shown)
	const activeScene = shownScene(node, records)
	const list = useRef<HTMLDivElement>(null)
	// biome-ignore lint/correctness/useExhaustiveDependencies: another scene is the reason to look
	useEffect(() => {
		const card = list.current?.querySelector<HTMLElement>('[data-active]')
		// `scrollIntoView` would move the canvas as well.
		if (card && list.current) list.current.scrollTop = card.offsetTop - list.current.offsetTop
	}, [activeScene])

	if (records.length === 0) {
		if (isLoading) return <Spinner className="m-auto" />
		if (error) return null
		return (
			<EmptyState
				icon={<Clapperboard />}
				title={t('breakdown.empty', { stage: t('scriptNode.stage.script') })}
				action={
					<Button onClick={() => changeStoryNode(node.id, { stage: 'script' })}>{t('scriptNode.stage.script')}</Button>
				}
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
							<SceneBreakdownCard nodeId={node.id} record={record} isActive={record.id === activeScene} />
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
