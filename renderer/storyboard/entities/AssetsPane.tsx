/*
 * Shows the entities of a screenplay as a list at the side, with either a grid of cards or one
 * opened entity next to it. `useProjectAssets` supplies the entities, and the id of the opened one
 * lives outside the component, in `openEntity`. Above the grid, `CoverBar` counts the missing
 * covers, estimates their price, and starts or cancels the run that makes them.
 */
import { Drama, Sparkles } from 'lucide-react'
import { type ReactNode, useMemo } from 'react'
import type { ParsedScene } from '#shared'
import { delayReason, delayText, useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { Button, EmptyState, ignoreSecondClick, Spinner } from '../../ui'
import { BatchPrice } from '../BatchPrice'
import { cancelBatches } from '../cancelBatches'
import { styleOfPicture, useReferencesNow } from '../castReferences'
import { LazyRow } from '../LazyRow'
import { LoadError } from '../LoadError'
import { useIsBeingDrawn } from '../placedPictures'
import { useStoryMaterial } from '../storyMaterial'
import { useBatchEstimate } from '../useBatchEstimate'
import { coverPlace, orderCovers, useCoverRun } from './coverRun'
import { EntityCard } from './EntityCard'
import { EntityDetail } from './EntityDetail'
import { EntityList } from './EntityList'
import { openEntity, useOpenEntity } from './openEntity'
import { findEntity, groupEntitiesByCategory, needsCover, type ProjectEntity } from './projectEntities'
import { useProjectAssets } from './useProjectAssets'

/**
 * The least width of a column, in pixels. Columns stretch to fill the row, so a grid 500 px wide
 * holds three, as four would need 560 even without the gaps.
 */
const CARD_WIDTH = 140
const CARD_HEIGHT = 134

interface AssetsPaneProps {
	scenes: readonly ParsedScene[] | undefined
	/** A button that is shown while there are no entities. It leads to the stage in which the screenplay is parsed. */
	emptyAction?: ReactNode
}

/** The entities of a screenplay, each with its cover, its description and its pictures. */
export function AssetsPane({ scenes, emptyAction }: AssetsPaneProps) {
	const { t } = useLocale()
	const { assets, isLoading, error, reload } = useProjectAssets(scenes)
	const groups = useMemo(() => groupEntitiesByCategory(assets), [assets])
	const openId = useOpenEntity(({ id }) => id)
	// Looked up anew on each render, so the detail view gets the current entity after an edit. If
	// nothing is found for the id, the grid is shown.
	const selected = openId === undefined ? undefined : findEntity(assets, openId)

	// Loading and failure are handled before the empty list. Otherwise the pane could say that
	// there are no entities when they just haven't been read.
	if (isLoading) {
		return (
			<p className="flex h-full items-center justify-center gap-2 text-muted-foreground">
				<Spinner />
				{t('assets.loading')}
			</p>
		)
	}
	if (error) return <LoadError message={error.message} onRetry={reload} />
	if (assets.length === 0) {
		return (
			<EmptyState
				icon={<Drama />}
				title={t('assetsPane.title')}
				detail={t('assetsPane.empty', { stage: t('scriptNode.stage.script') })}
				action={emptyAction}
				className="h-full"
			/>
		)
	}
	// The `key` on `EntityDetail` mounts it afresh for another entity, so the drafts in its text
	// fields don't carry over from the one before.
	return (
		<div className="flex h-full gap-3">
			<EntityList groups={groups} selectedId={selected?.id} onSelect={openEntity} />
			{selected ? (
				<EntityDetail key={selected.id} entity={selected} onBack={() => openEntity(undefined)} />
			) : (
				<div className="flex min-w-0 flex-1 flex-col gap-2">
					<CoverBar entities={assets} />
					<div
						className="grid min-h-0 flex-1 content-start gap-2 overflow-y-auto pr-1"
						style={{ gridTemplateColumns: `repeat(auto-fill, minmax(${CARD_WIDTH}px, 1fr))` }}
					>
						{groups.flatMap(({ category, items }) => [
							<h3 key={category} className="col-span-full font-semibold text-muted-foreground text-xs not-first:pt-1.5">
								{t(`entityCategory.${category}`)} · {items.length}
							</h3>,
							...items.map((entity) => (
								<LazyRow key={entity.id} height={CARD_HEIGHT}>
									<EntityCard entity={entity} onSelect={openEntity} />
								</LazyRow>
							)),
						])}
					</div>
				</div>
			)}
		</div>
	)
}

/** How many covers are missing, and the button that has them made. */
function CoverBar({ entities }: { entities: readonly ProjectEntity[] }) {
	const { t, locale } = useLocale()
	const { isRunning, done, total, batches, delay, error } = useCoverRun()
	const isBeingDrawn = useIsBeingDrawn()
	// A cover that is already being drawn isn't counted, so the number and the price cover only
	// what is still to be ordered.
	const awaiting = entities.filter((entity) => needsCover(entity) && !isBeingDrawn(coverPlace(entity.id))).length
	// A run alone doesn't make the button busy. If two entities without covers turn up during a
	// run, `awaiting` is 2 and the button can be pressed for them, while the progress of the run
	// stays visible beside the text.
	const isBusy = isRunning && awaiting === 0
	// Loads what `styleOfPicture` needs, and renders again when that changes.
	useReferencesNow()
	const { refAssetUrls = [] } = styleOfPicture(useStoryMaterial())
	// One entry for each awaiting cover, holding the number of reference pictures that the style
	// brings along. Three covers and a style with two references give `[2, 2, 2]`. No seconds are
	// passed, as covers are still pictures.
	const estimate = useBatchEstimate({ seconds: [], references: new Array(awaiting).fill(refAssetUrls.length) })
	// Missing covers take precedence over a run in progress. Only when none are awaited does the
	// text say that covers are being generated or that all are there.
	const state =
		awaiting > 0 ? t('assetsPane.awaiting', { n: awaiting }) : t(isBusy ? 'canvas.generating' : 'assetsPane.allCovered')
	// The cancel button depends on `batches` and not on `isBusy`, so it can be used even while
	// further covers are awaited. Clicks on both buttons pass `ignoreSecondClick` in the capture
	// phase, before their own handlers run.
	return (
		<>
			<div className="flex flex-wrap items-center gap-x-2 gap-y-1.5">
				<span className="min-w-0 grow truncate text-muted-foreground tabular-nums">
					{state}
					{isRunning && ` · ${done}/${total}`}
				</span>
				{estimate && awaiting > 0 && <BatchPrice {...estimate} />}
				<div onClickCapture={ignoreSecondClick} className="ml-auto flex gap-2">
					{batches.length > 0 && (
						<Button look="quiet" onClick={() => void cancelBatches(batches)}>
							{t('common.cancel')}
						</Button>
					)}
					<Button
						look="primary"
						busy={isBusy}
						disabled={awaiting === 0 && !isBusy}
						data-tooltip={t('assetsPane.coverHint')}
						onClick={() => void orderCovers()}
					>
						{!isBusy && <Sparkles />}
						{t(isBusy ? 'canvas.generating' : 'assetsPane.oneClickCover')}
					</Button>
				</div>
			</div>
			{delay && (
				<p className="break-words text-muted-foreground text-xs">
					{delayText(delay, locale)} {delayReason(delay, locale)}
				</p>
			)}
			{error && <FailureLine boxed>{error}</FailureLine>}
		</>
	)
}
