/*
 * Groups the shots by scene and draws a header and a column of cards for each scene, or for the
 * active scene alone. The caller owns the selection, the reference picks and the actions; this
 * list only looks up each card's share by shot id. It keeps one state of its own, the set of
 * collapsed shots, and adds the function that changes it to the caller's actions. `ShotCard` is
 * memoized, so the props built here keep their identity between renders where possible.
 */
import { useCallback, useMemo, useState } from 'react'
import { type SceneBreakdownRow, secToRuntime, shotsRuntime } from '#shared'
import { useLocale } from '../../core/locale'
import { LazyRow } from '../LazyRow'
import type { DecoratedShot } from '../production/decorateShots'
import { CharacterChips, type CharacterColors } from './CharacterChips'
import { ShotCard, type ShotCardActions, type ShotPart } from './ShotCard'

export interface SelectedPart {
	shotId: string
	kind: ShotPart
	/** The slot of the picture, or `FILM_SLOT`. */
	imgIdx: number
}

interface SceneShotListProps {
	shots: readonly DecoratedShot[]
	ratio: string
	/** The id of the shown scene, or "all". */
	activeScene: string
	sceneBreakdown: readonly SceneBreakdownRow[]
	characterColors: CharacterColors
	extraSlots: Readonly<Record<string, number | undefined>>
	/**
	 * The slots picked as references, by shot id. A shot without an entry has no picks.
	 */
	refSelByShot: Readonly<Record<string, number[] | undefined>>
	/**
	 * `null` if the limit is unknown. The card then uses its number of tiles as the limit.
	 */
	refCap: number | null
	selected?: SelectedPart
	/**
	 * `toggleCollapsed` is left out because this list supplies it. The object should keep its
	 * identity between renders, as a new one makes all cards render again.
	 */
	actions: Omit<ShotCardActions, 'toggleCollapsed'>
}

const CARD_HEIGHT = 230
const HEADER_HEIGHT = 120
/**
 * One shared array for shots without picks. Writing `[]` in the loop would create a new prop on
 * each render and defeat the memoized card.
 */
const NO_PICKS: readonly number[] = []

/** The shots by scene. The header of each scene shows what the screenplay says about it. */
export function SceneShotList(props: SceneShotListProps) {
	const { shots, ratio, activeScene, sceneBreakdown, characterColors, selected, actions } = props
	// Holds shot ids. It lives outside the element keyed by `activeScene`, so cards stay collapsed
	// when the user switches scenes and comes back.
	const [collapsed, setCollapsed] = useState<ReadonlySet<string>>(new Set())
	// Working from `before` lets the callback do without dependencies, so its identity never
	// changes and `cardActions` stays stable.
	const toggleCollapsed = useCallback(
		(shotId: string) =>
			setCollapsed((before) => {
				const after = new Set(before)
				// `delete` returns false if the id wasn't in the set, and only then is it added.
				// One call thus toggles either way.
				if (!after.delete(shotId)) after.add(shotId)
				return after
			}),
		[],
	)
	const cardActions = useMemo(() => ({ ...actions, toggleCollapsed }), [actions, toggleCollapsed])
	const scenes = useMemo(() => {
		// A `Set` keeps the order of insertion, so scenes appear in the order of their first shot.
		// Shots of scenes A, B, A become A with shots 1 and 3, then B with shot 2.
		const shown = [...new Set(shots.map(({ scene }) => scene))].filter(
			(scene) => activeScene === 'all' || scene === activeScene,
		)
		return shown.map((scene) => [scene, shots.filter((shot) => shot.scene === scene)] as const)
	}, [shots, activeScene])
	return (
		// The `key` makes the list start at its top when another scene is chosen.
		<div key={activeScene} data-lazy-rows className="relative min-h-0 flex-1 space-y-2 overflow-y-auto pr-1">
			{scenes.map(([scene, own]) => (
				// Each scene has an element of its own, so that the browser lays out only one scene when a card is added.
				<section key={scene} className="space-y-2">
					<LazyRow height={HEADER_HEIGHT}>
						<SceneHeader
							scene={scene}
							shots={own}
							row={sceneBreakdown.find(({ id }) => id === scene)}
							colors={characterColors}
						/>
					</LazyRow>
					{own.map((shot, index) => {
						// Only the card that holds the selection gets a part. For the others the
						// props stay `undefined`, so moving the selection doesn't change them.
						const part = selected?.shotId === shot.id ? selected : undefined
						return (
							<LazyRow key={shot.id} height={CARD_HEIGHT}>
								<ShotCard
									shot={shot}
									number={index + 1}
									ratio={ratio}
									selectedPart={part?.kind}
									selectedSlot={part?.imgIdx}
									isCollapsed={collapsed.has(shot.id)}
									extraSlots={props.extraSlots[shot.id] ?? 0}
									references={props.refSelByShot[shot.id] ?? NO_PICKS}
									refCap={props.refCap}
									characterColors={characterColors}
									actions={cardActions}
								/>
							</LazyRow>
						)
					})}
				</section>
			))}
		</div>
	)
}

interface SceneHeaderProps {
	scene: string
	shots: readonly DecoratedShot[]
	row: SceneBreakdownRow | undefined
	colors: CharacterColors
}

/** The speaker and the text of a line, separated by its first colon, which may be a Chinese one. */
const DIALOGUE_LINE = /^([^：:]+)[：:]\s*(.*)$/s

function SceneHeader({ scene, shots, row, colors }: SceneHeaderProps) {
	const { t } = useLocale()
	// A scene without a row still gets a header: its id stands in for the code, and the script
	// block is left out.
	const { code = scene, place, chars = [], desc, narration, dialog = [] } = row ?? {}
	const lines = dialog.map((line) => {
		// "Mara: Wait: now" gives the speaker "Mara" and the words "Wait: now". A line without a
		// colon, or one that starts with it, doesn't match, so it is shown whole under the default
		// label.
		const [, speaker, words] = DIALOGUE_LINE.exec(line) ?? []
		return { label: speaker ?? t('storyboard.tableWhite'), text: words ?? line }
	})
	return (
		<header className="space-y-1.5 pt-2">
			<div className="flex flex-wrap items-center gap-2">
				<span className="font-semibold tabular-nums">{code}</span>
				{place && <h3 className="font-medium">{place}</h3>}
				<span className="text-muted-foreground text-xs tabular-nums">
					{t('storyboard.shots', { count: shots.length })} · {secToRuntime(shotsRuntime(shots))}
				</span>
				{chars.length > 0 && (
					<span className="flex flex-wrap items-center gap-1 text-muted-foreground text-xs">
						{t('storyboard.appears')}
						<CharacterChips names={chars} colors={colors} />
					</span>
				)}
			</div>
			{(desc || narration || lines.length > 0) && (
				<details open className="rounded-md bg-muted/60 px-2.5 py-1.5 text-xs">
					<summary className="cursor-default font-medium">{t('storyboard.sceneScript')}</summary>
					<dl className="mt-1 grid grid-cols-[auto_1fr] gap-x-2.5 gap-y-0.5">
						{desc && <ScriptLine label={t('storyboard.action')} text={desc} />}
						{narration && (
							<ScriptLine label={t('storyboard.narration')} text={t('storyboard.quoted', { text: narration })} />
						)}
						{lines.map(({ label, text }, index) => (
							<ScriptLine key={index} label={label} text={text} />
						))}
					</dl>
				</details>
			)}
		</header>
	)
}

/**
 * A fragment, so that `dt` and `dd` are direct children of the `dl` and fall into its two grid
 * columns.
 */
const ScriptLine = ({ label, text }: { label: string; text: string }) => (
	<>
		<dt className="text-muted-foreground">{label}</dt>
		<dd className="select-text">{text}</dd>
	</>
)
