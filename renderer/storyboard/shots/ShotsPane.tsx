/*
 * Shows the list of shots and opens three things over it: a drawer for one part of a shot, the
 * detail dialog, and the dialog for a batch of films. The state of all three lives in the pane,
 * while the shots and what is made for them come from the shared production. The cards get one
 * stable set of actions, which reads the latest props and production at the time of a click.
 * Descriptions are written straight to the scene's shots.
 */
import { Clapperboard, Sparkles } from 'lucide-react'
import { useMemo, useRef, useState } from 'react'
import { FILM_SLOT, frameKey, type NodeData, personKey, type SceneBreakdownRow, type ShotRecord } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, EmptyState } from '../../ui'
import { cancelBatches } from '../cancelBatches'
import { ShotGeneratorPanel } from '../generation/ShotGeneratorPanel'
import { dismissBatchError } from '../production/batch'
import { sceneCodeOf } from '../production/chapterTree'
import { orderedFor } from '../production/orderedFor'
import type { VideoOptions } from '../production/productionActions'
import { useCanvasShotProduction } from '../production/useCanvasShotProduction'
import { changeShots } from '../shotEdits'
import { ToScriptButton } from '../ToScriptButton'
import { useScriptCharacters } from '../useScriptCharacters'
import { BatchGenerateDialog } from './BatchGenerateDialog'
import { SceneShotList, type SelectedPart } from './SceneShotList'
import { ShotDetailHost } from './ShotDetailHost'
import { ShotDrawer } from './ShotDrawer'
import { useSoughtShot } from './useSoughtShot'

interface ShotsPaneProps {
	/** The id of the shown scene, or "all". */
	activeScene: string
	/**
	 * The storyboard's own node. New nodes on the canvas are created beside it.
	 */
	boardNodeId: string
	sceneBreakdown: readonly SceneBreakdownRow[]
	/** Creates a node beside the storyboard's node `sourceId`. The new node shows a shot's picture or film. */
	onSpawnResultNode?(sourceId: string, type: string, data: NodeData, name: string): void
	/** Pictures that came with the screenplay. */
	extractedPool?: readonly { assetUrl: string; name: string }[]
}

/**
 * One shared array, so that the default for the pool is the same object on each rendering.
 */
const NO_PICTURES: never[] = []

/** The shots with what is made for them. */
export function ShotsPane(props: ShotsPaneProps) {
	const { activeScene, sceneBreakdown, extractedPool = NO_PICTURES } = props
	const { t } = useLocale()
	const { production, ratio } = useCanvasShotProduction()
	const { decoratedSource: shots, batchPending, batches, chapterTree } = production
	// Holds the id of a shot and not the shot, so the drawer shows the shot's current state.
	const [part, setPart] = useState<SelectedPart>()
	const [detail, setDetail] = useState<{ id: string; slot?: number }>()
	const [isBatchOpen, setBatchOpen] = useState(false)
	const { characters } = useScriptCharacters()
	// Keyed by `personKey` and not by the bare name, so a lookup has to convert its name in the
	// same way.
	const characterColors = useMemo(
		() => new Map(characters.map(({ name, color }) => [personKey(name), color])),
		[characters],
	)
	// This hook and the next must run before the return for an empty list, because the order of
	// hooks may not change when the first shot arrives.
	const actions = useCardActions(props, setPart, setDetail)
	useSoughtShot(props.boardNodeId, shots, setPart)
	if (shots.length === 0)
		return (
			<EmptyState
				icon={<Clapperboard />}
				title={t('shotsPane.heading')}
				detail={t('shotsPane.empty', { stage: t('scriptNode.stage.script') })}
				action={<ToScriptButton nodeId={props.boardNodeId} />}
				className="h-full flex-1"
			/>
		)
	// The number of failed films is shown above the list, because the card with the reason may be far down.
	const failed = shots.filter(({ film }) => film?.status === 'failed')
	// Undefined if the shot is gone. The drawer then stays open without content until the user
	// closes it.
	const partShot = part && shots.find(({ id }) => id === part.shotId)
	// The dialog closes only when the production reports success. Otherwise it stays open with the
	// user's choices and can show the batch's error.
	const confirmBatch = async (shotIds: string[], skipExisting: boolean, options: VideoOptions) => {
		if (await production.confirmChapterVideos(shotIds, skipExisting, options)) setBatchOpen(false)
	}
	return (
		<div className="relative flex min-w-0 flex-1 flex-col gap-2">
			<div className="flex items-center justify-between gap-2">
				<span className="min-w-0 truncate text-muted-foreground text-xs tabular-nums">
					{t('shotsPane.heading')} · {t('storyboard.shots', { count: shots.length })}
					{failed.length > 0 && (
						<span className="text-destructive-ink">
							{' · '}
							{t('shotsPane.failed', {
								count: failed.length,
								scenes: [...new Set(failed.map(sceneCodeOf))].join(', '),
							})}
						</span>
					)}
				</span>
				{batches.length > 0 && (
					<Button size="sm" look="quiet" className="ml-auto" onClick={() => void cancelBatches(batches)}>
						{t('common.cancel')}
					</Button>
				)}
				<Button
					size="sm"
					busy={batchPending}
					disabled={chapterTree.length === 0}
					data-tooltip={t('shotsPane.batchTitle')}
					onClick={() => setBatchOpen(true)}
				>
					{!batchPending && <Sparkles aria-hidden />}
					{t(batchPending ? 'shotsPane.generating' : 'shotsPane.batchGenerate')}
				</Button>
			</div>
			<SceneShotList
				shots={shots}
				ratio={ratio}
				activeScene={activeScene}
				sceneBreakdown={sceneBreakdown}
				characterColors={characterColors}
				extraSlots={production.extraSlots}
				refSelByShot={production.refSelByShot}
				refCap={production.currentRefCap}
				selected={part}
				actions={actions}
			/>
			{part && (
				<ShotDrawer onClose={() => setPart(undefined)}>
					{partShot && (
						<ShotGeneratorPanel
							shot={partShot}
							kind={part.kind}
							imgIdx={part.imgIdx}
							ratio={ratio}
							extractedPool={extractedPool}
						/>
					)}
				</ShotDrawer>
			)}
			{detail && (
				<ShotDetailHost
					detailOpen={detail}
					production={production}
					ratio={ratio}
					onClose={() => setDetail(undefined)}
					onPatchPrompt={describeShot}
					onPickShot={(id) => setDetail({ id })}
				/>
			)}
			{isBatchOpen && (
				<BatchGenerateDialog
					shots={shots}
					chapters={chapterTree}
					scene={activeScene === 'all' ? undefined : activeScene}
					ratio={ratio}
					pending={batchPending}
					error={production.batchError}
					onCancel={() => {
						// The error lives outside the dialog, so closing alone would leave it to
						// be shown at the next opening.
						setBatchOpen(false)
						dismissBatchError()
					}}
					onConfirm={(...batch) => void confirmBatch(...batch)}
				/>
			)}
		</div>
	)
}

/** Stores a shot's new description. The shot may have another position by now, so it is found by its number. */
const describeShot = ({ scene, parsed }: ShotRecord, desc: string): boolean =>
	changeShots(scene, (shots) => {
		// An unknown number returns the same array, so nothing is changed. Otherwise `with` makes
		// a copy in which one shot is replaced, and the old array stays as it was.
		const at = shots.findIndex(({ number }) => number === parsed.number)
		return at < 0 ? shots : shots.with(at, { ...shots[at]!, desc })
	})

/** Keeps the functions between renderings, so that they don't make the cards render again. */
function useCardActions(
	props: ShotsPaneProps,
	setPart: (part: SelectedPart | undefined) => void,
	setDetail: (detail: { id: string; slot: number }) => void,
) {
	const { production } = useCanvasShotProduction()
	// Refreshed on each rendering, so that a function made once can still reach the current props
	// and frames.
	const latest = useRef({ props, production })
	latest.current = { props, production }
	// Only the presence of the callback counts for the memo. A new function of the same purpose
	// doesn't rebuild the actions, because the call goes through `latest`.
	const canSend = props.onSpawnResultNode !== undefined
	return useMemo(() => {
		// These three are read when the memo runs, not at each click, unlike what `sendToCanvas`
		// uses.
		const { addImageSlot, removeImageSlotFor, toggleRefSel } = latest.current.production
		return {
			// A film has one fixed slot, so the given `slot` counts for pictures only.
			pickPart: (shotId: string, kind: SelectedPart['kind'], slot: number) =>
				setPart({ shotId, kind, imgIdx: kind === 'video' ? FILM_SLOT : slot }),
			openFrame(id: string, slot: number) {
				// A double click has already opened the drawer with its first click. It is closed
				// here so that it doesn't remain behind the dialog.
				setPart(undefined)
				setDetail({ id, slot })
			},
			addImage: addImageSlot,
			removeImage: removeImageSlotFor,
			toggleReference: toggleRefSel,
			...(canSend && {
				// Exists only if the pane can create nodes, so a card can tell from its presence
				// whether to offer it.
				async sendToCanvas(shotId: string) {
					const { frameByKey, decoratedSource } = latest.current.production
					// Taken before the wait below, so the node goes to the storyboard from which
					// it was sent.
					const { boardNodeId, onSpawnResultNode } = latest.current.props
					const videoUrl = frameByKey[frameKey(shotId, FILM_SLOT)]
					const imageUrl = frameByKey[frameKey(shotId, 0)]
					// If the shot is no longer listed, its id serves as the title.
					const { code = shotId, name } = decoratedSource.find(({ id }) => id === shotId) ?? {}
					const title = name ? `${code} ${name}` : code
					const url = videoUrl || imageUrl
					// The film wins over the first picture. With neither there is nothing to send.
					if (!url) return
					// The node is created even if the settings of the order can't be read.
					const ordered = await orderedFor(shotId, url).catch(() => ({}))
					const shown = videoUrl ? { videoUrl } : { imageUrl }
					// The order of the spreads matters: the chosen address and the finished state
					// overwrite fields of the same name from the order.
					const data = { ...ordered, ...shown, assetUrls: [url], status: 'completed' }
					onSpawnResultNode?.(boardNodeId, videoUrl ? 'video' : 'image', data, title)
				},
			}),
		}
	}, [setPart, setDetail, canSend])
}
