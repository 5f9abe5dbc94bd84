/*
 * Shows what is wired into a composite node and starts the job that joins it into a picture
 * (`grid`) or a film (`concat`). The sources come from the board and become a list of assets, from
 * which the body derives the counts, the lengths, the ratio and the notices. A button hands the
 * wired assets and the ratio to `compose`, which saves the mode in the node and then runs the
 * merge through `ipcClient`. That saved mode is shared state: during a run it tells the two
 * buttons apart, so that one shows the work and the other cancels it.
 */
import { useShallow } from 'zustand/react/shallow'
import type { AssetKind, CanvasNode } from '#shared'
import { useCanvas } from '../../canvas/store'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { amendNode } from '../../canvas/workspace/steps'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { Button, Checkbox, ErrorLine } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { NodeFailure } from '../bodies/NodeFailure'
import { cancelRun, isRunning, runJobInNode, useRunProgress } from '../generation/runs'
import { withData } from '../nodeFields'
import { RatioFrame } from '../overlay/RatioFrame'
import { SourceNames } from '../references/SourceNames'
import { sourceNodes, type UpstreamAsset } from '../references/upstreamAssets'
import { CompositeRefList } from './CompositeRefList'
import {
	COMPOSITE_RATIOS,
	type CompositeMode,
	compositeAssets,
	compositeInputs,
	compositeRatio,
	refuseIncomplete,
	type SkippedInput,
	skippedInputs,
	sourcesToCome,
} from './compositeInputs'
import { loadRecordings, useRecordings } from './recordings'
import { useStoryboardFilms } from './storyboardFilms'
import { useFfmpeg } from './useFfmpeg'
import { useLengths } from './useLengths'
import { useNearestRatio } from './useNearestRatio'

/**
 * What a button passes to `compose`. The `assets` are those that are wired in, before recordings
 * are told apart from other sounds, because `compose` does that itself for a film.
 */
interface Composition {
	mode: CompositeMode
	assets: readonly UpstreamAsset[]
	ratio: ReturnType<typeof compositeRatio>
}

/**
 * Saves the mode before the run starts, since `ComposeButton` reads it to tell which of the two is
 * being made. The files skipped last time are forgotten in the same step, so their notices don't
 * stay beside a new run.
 */
function compose(nodeId: string, { mode, assets, ratio }: Composition): Promise<void> {
	amendNode(nodeId, (node) => ({ ...node, ...withData(node, { mode, skipped: undefined }) }))
	return runJobInNode(nodeId, async (node, board, jobId) => {
		// Checks the sources on the board that the run is given, not those of the last render. A
		// source at work only stops the mode that needs its file: a song holds up a film, but not
		// a picture.
		refuseIncomplete(sourceNodes(nodeId, board), mode)
		// Only a film has sound, so a picture doesn't wait until the lengths of the recordings are
		// read.
		await ipcClient.merge.gridMerge.invoke({
			...compositeInputs(mode === 'concat' ? await loadRecordings(assets) : assets, mode),
			mode,
			ratio,
			number: node.data?.number === true,
			jobId,
			nodeId,
		})
	})
}

/**
 * The order counts: it is the order of the buttons, and the body takes the two counts of files
 * from it by position.
 */
const MODES = ['grid', 'concat'] as const

/**
 * Makes one picture or one film from the files that are wired into the node. Another node beside it shows the result.
 */
export function VideoCompositeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// `useShallow` compares the nodes one by one, so a change elsewhere on the board doesn't
	// render this body again.
	const sources = useCanvas(useShallow((board) => sourceNodes(node.id, board)))
	const { films, missing, ratio: storyboard } = useStoryboardFilms(sources)
	// Two lists are kept: `wired` goes to `compose`, while `assets`, where recordings can be
	// marked as speech, is for what the body shows.
	const wired = compositeAssets(sources, films)
	const assets = useRecordings(wired)
	const firstClip = useNearestRatio(assets.find(({ kind }) => kind === 'video')?.assetUrl)
	const ratio = compositeRatio(node, { storyboard, firstClip })
	// For 2 pictures, 3 films and a song, `total` is 5 and `videos` is 3. Sounds are in neither
	// count, as both modes list them apart from `assetUrls` or not at all.
	const [total, videos] = MODES.map((mode) => compositeInputs(assets, mode).assetUrls.length)
	const countOf = (wanted: AssetKind) => assets.filter(({ kind }) => kind === wanted).length
	const [pictures, sounds] = [countOf('image'), countOf('audio')]
	const skipped = skippedInputs(node, assets)
	const { atWork, empty, outdated } = sourcesToCome(sources)
	// Outdated sources don't count here, because they still give their earlier file.
	const isComplete = atWork.length + empty.length === 0
	const lengths = useLengths(assets)
	const ffmpeg = useFfmpeg()
	return (
		<div className="flex h-full flex-col gap-2">
			<div className="-m-1 flex min-h-0 flex-auto flex-col gap-2 overflow-y-auto p-1">
				<div className="shrink-0 truncate font-semibold">
					{sounds > 0
						? t('composite.inputsAndSounds', { total, videos, sounds })
						: t('composite.inputs', { total, videos })}
				</div>
				{(assets.length > 0 || (missing === 0 && isComplete)) && (
					<CompositeRefList nodeId={node.id} assets={assets} skippedUrls={new Set(skipped.map(({ url }) => url))} />
				)}
				{missing > 0 && <p className="text-muted-foreground text-xs">{t('composite.missing', { count: missing })}</p>}
				{lengths && (
					<p className="text-muted-foreground text-xs tabular-nums">
						{t(lengths.isSpoken ? 'composite.speechLengths' : 'composite.lengths', lengths)}
					</p>
				)}
				<RatioAndNumbers node={node} chosen={ratio} filmRatio={storyboard ?? firstClip} />
				<div className="shrink-0">
					<Notices node={node} skipped={skipped} ffmpeg={ffmpeg} />
					<SourceNames text="sources.atWork" sources={atWork} />
					<SourceNames text="sources.empty" sources={empty} />
					<SourceNames text="sources.outdated" sources={outdated} />
					{pictures > 0 && videos! > 0 && (
						<p className="text-muted-foreground text-xs">{t('composite.notInFilm', { count: pictures })}</p>
					)}
					{sounds > 0 && videos === 0 && isComplete && (
						<p className="text-muted-foreground text-xs">{t('composite.soundsOnly')}</p>
					)}
				</div>
			</div>
			<KeepEvents className="grid gap-2">
				{MODES.map((mode) => (
					<ComposeButton
						key={mode}
						node={node}
						composition={{ mode, assets: wired, ratio }}
						isPossible={ffmpeg?.available === true && compositeInputs(assets, mode).assetUrls.length > 0}
					/>
				))}
			</KeepEvents>
		</div>
	)
}

interface RatioAndNumbersProps {
	node: CanvasNode
	/**
	 * The ratio that the composite will have. It can follow from the films without the user having
	 * pressed a button.
	 */
	chosen: string
	/** The aspect ratio of the storyboard, else of the first film that is wired into the node. */
	filmRatio?: string
}

/**
 * Saves the ratio of the films along with the choice, so that `compositeRatio` can tell when the
 * choice is stale. If the user picks 9:16 beside a storyboard of 16:9, that holds until the
 * storyboard has another ratio, say 1:1, which then wins.
 */
function RatioAndNumbers({ node, chosen, filmRatio }: RatioAndNumbersProps) {
	const { t } = useLocale()
	return (
		<KeepEvents className="flex shrink-0 flex-wrap items-center gap-1">
			{COMPOSITE_RATIOS.map((ratio) => (
				<Button
					key={ratio}
					size="sm"
					aria-pressed={ratio === chosen}
					disabled={isRunning(node)}
					onClick={() => changeNodeData(node.id, { ratio, ratioBeside: filmRatio })}
					className="flex-1 aria-pressed:border-primary aria-pressed:bg-primary/15"
				>
					<RatioFrame ratio={ratio} />
					{ratio}
				</Button>
			))}
			<span data-tooltip={t('composite.number.tooltip')}>
				<Checkbox
					checked={node.data?.number === true}
					disabled={isRunning(node)}
					onChange={(number) => changeNodeData(node.id, { number })}
					className="ml-1.5 text-xs"
				>
					{t('composite.number')}
				</Checkbox>
			</span>
		</KeepEvents>
	)
}

interface NoticesProps {
	node: CanvasNode
	skipped: readonly SkippedInput[]
	ffmpeg: ReturnType<typeof useFfmpeg>
}

/**
 * As long as `ffmpeg` is undefined, no error shows, but the compose buttons stay disabled: the
 * error needs `false` and the buttons need `true`.
 */
function Notices({ node, skipped, ffmpeg }: NoticesProps) {
	const { t, locale } = useLocale()
	return (
		<KeepEvents className="grid grid-cols-1 gap-1.5">
			{ffmpeg?.available === false && (
				<ErrorLine boxed>{t('composite.noFfmpeg') + (ffmpeg.installHint || t('composite.installFfmpeg'))}</ErrorLine>
			)}
			<NodeFailure boxed node={node} />
			{skipped.map(({ name, url, reason }) => (
				<ErrorLine key={url} boxed>
					{t('composite.skipped', { name, reason: translateReason(reason, locale) })}
				</ErrorLine>
			))}
		</KeepEvents>
	)
}

interface ComposeButtonProps {
	node: CanvasNode
	composition: Composition
	isPossible: boolean
}

/** The button for a picture or for a film. While one of the two is being made, the other button cancels it. */
function ComposeButton({ node, composition, isPossible }: ComposeButtonProps) {
	const { t } = useLocale()
	const { mode } = composition
	// The node has one status for both modes, so the saved mode decides which button is busy.
	const isMaking = isRunning(node) && node.data?.mode === mode
	// Must stay above the early return, because React needs the same hooks in every render.
	const progress = useRunProgress(node.id)
	if (isRunning(node) && !isMaking) {
		return (
			<Button look="quiet" onClick={() => void cancelRun(node.id)}>
				{t('common.cancel')}
			</Button>
		)
	}
	return (
		<Button busy={isMaking} disabled={!isPossible} onClick={() => void compose(node.id, composition)}>
			{t(isMaking ? (`composite.${mode}.busy` as const) : (`composite.${mode}` as const))}
			{isMaking && mode === 'concat' && progress > 0 && <span className="tabular-nums">{progress}%</span>}
		</Button>
	)
}
