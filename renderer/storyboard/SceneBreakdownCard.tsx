/*
 * Draws the header of a scene, and below it the parts that are open. Whether the shots show is
 * decided by the parent through `isActive`, and a press on the header only reports the wish
 * through `onToggle`. The scene info opens on its own, from state kept in the card. The button to
 * the shots stage sets the scene and the stage in one change of the node.
 */
import { ChevronRight } from 'lucide-react'
import { memo, useState } from 'react'
import { cn, secToRuntime, shotsRuntime } from '#shared'
import { useLocale } from '../core/locale'
import { Badge, Button } from '../ui'
import { changeStoryNode } from './changeStoryNode'
import { SceneInfoCard } from './SceneInfoCard'
import { SceneTools } from './SceneTools'
import { ShotBreakdownCard } from './ShotBreakdownCard'
import { SCENE_FIELDS } from './sceneFields'
import { hasAnyFieldValue, type SceneRecord } from './sceneRecords'

interface SceneBreakdownCardProps {
	/**
	 * The script node that holds the active scene and the stage, not the scene itself.
	 */
	nodeId: string
	record: SceneRecord
	/**
	 * Shots and scene tools are mounted only while this is true, so a closed card costs little to
	 * draw.
	 */
	isActive: boolean
	/** Opens `scene`. `undefined` closes the one that is open. */
	onToggle(scene: string | undefined, pressed: HTMLElement): void
}

/** One scene; the active one shows its shots. */
export const SceneBreakdownCard = memo(function SceneBreakdownCard({
	nodeId,
	record,
	isActive,
	onToggle,
}: SceneBreakdownCardProps) {
	// `memo` skips a card only if its props keep their identity. The `toggle` of `BreakdownStage`
	// is wrapped in `useCallback` for this reason.
	const { t } = useLocale()
	// Independent of `isActive`: the info can be open on a closed scene, and stays open when the
	// scene is closed.
	const [isInfoOpen, setInfoOpen] = useState(false)
	const { id, code, place, heading, time, chars, shots } = record
	// `BreakdownStage` finds the open card by `[data-active]`, which matches any value. `false`
	// would be written out as "false" and match too, so a closed card has to pass `undefined`,
	// which leaves the attribute out.
	return (
		<section
			data-active={isActive || undefined}
			className={cn('rounded-lg border p-2.5', isActive && 'border-primary/50')}
		>
			<div className="flex items-center gap-2">
				<button
					type="button"
					aria-expanded={isActive}
					onClick={({ currentTarget }) => onToggle(isActive ? undefined : id, currentTarget)}
					className="flex min-w-0 flex-1 items-center gap-2 text-left"
				>
					<ChevronRight aria-hidden className={cn('shrink-0 transition-transform', isActive && 'rotate-90')} />
					<span className="font-semibold tabular-nums">{code}</span>
					<span className="min-w-0 truncate font-medium">{place || heading}</span>
					{time && <Badge>{time}</Badge>}
					<span className="ml-auto shrink-0 text-muted-foreground text-xs tabular-nums">
						{t('storyboard.shots', { count: shots.length })} · {secToRuntime(shotsRuntime(shots))}
					</span>
				</button>
				{hasAnyFieldValue(record, SCENE_FIELDS) && (
					<Button size="sm" look="quiet" aria-expanded={isInfoOpen} onClick={() => setInfoOpen(!isInfoOpen)}>
						{t('breakdown.sceneInfo')}
					</Button>
				)}
				<Button
					size="sm"
					look="quiet"
					data-tooltip={t('breakdown.openShots')}
					onClick={() => changeStoryNode(nodeId, { activeScene: id, stage: 'shots' })}
				>
					{t('breakdown.toShots')}
				</Button>
			</div>
			{chars.length > 0 && (
				<div className="mt-1.5 flex flex-wrap gap-1">
					{chars.map((name) => (
						<Badge key={name}>{name}</Badge>
					))}
				</div>
			)}
			{isInfoOpen && <SceneInfoCard nodeId={nodeId} record={record} fields={SCENE_FIELDS} />}
			{isActive && (
				<div className="mt-2.5 space-y-2">
					{shots.map((shot, index) => (
						<ShotBreakdownCard key={shot.number} scene={id} shot={shot} index={index} count={shots.length} />
					))}
					{shots.length === 0 && <p className="text-muted-foreground">{t('breakdown.noShots')}</p>}
					<SceneTools record={record} />
				</div>
			)}
		</section>
	)
})
