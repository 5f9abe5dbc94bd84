import { type ReactNode, useState } from 'react'
import { choicesBeside, choicesOf, fitToChoices } from '#vendors'
import { useLocale } from '../../core/locale'
import { readStored, writeStored } from '../../core/pageStorage'
import { useRunners } from '../../core/runners'
import { FailureLine } from '../../frame/windows/FailureLine'
import { useOffer } from '../../nodes/models'
import { RatioFrame } from '../../nodes/overlay/RatioFrame'
import {
	Button,
	Checkbox,
	Chip,
	Dialog,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	Select,
	Switch,
} from '../../ui'
import { BatchPrice } from '../BatchPrice'
import { useReferencesNow } from '../castReferences'
import { useOpenProject } from '../openProject'
import type { ChapterGroup, ChapterShot } from '../production/chapterTree'
import type { DecoratedShot } from '../production/decorateShots'
import type { VideoOptions } from '../production/productionActions'
import { keepFilmRatio } from '../ratio'
import { useBatchEstimate } from '../useBatchEstimate'
import { ChapterList } from './ChapterList'

interface BatchGenerateDialogProps {
	shots: readonly DecoratedShot[]
	chapters: readonly ChapterGroup[]
	/** If set, only the shots of this scene are selected at first. */
	scene?: string
	/** The aspect ratio of the film, as it was chosen last. */
	ratio: string
	/** A batch is being sent to the queue. */
	pending: boolean
	/** Why the last batch, or a part of it, was not sent. */
	error?: string
	onCancel(): void
	onConfirm(shotIds: string[], skipExisting: boolean, options: VideoOptions): void
}

/** The output settings of the whole batch. The length isn't one, because it depends on the shot. */
function useBatchOutput(ratio: string, picturesOnly: boolean) {
	const [chosen, choose] = useState({ resolution: '720P', audio: true })
	const wanted = { ...chosen, aspectRatio: ratio }
	const pictures = choicesOf(useOffer('text-to-image'), 'words')
	const offered = choicesOf(useOffer('image-to-video'), 'frame')
	// If films always get the aspect ratio of their first frame, the user chooses that of the first frames instead.
	const ratios = offered.aspectRatio.filter((ratio) => ratio.includes(':'))
	const films = ratios.length > 0 ? offered : choicesBeside({ aspectRatio: offered.aspectRatio[0] }, offered)
	const ofFilms = { ...films, aspectRatio: ratios.length > 0 ? ratios : pictures.aspectRatio }
	const choices = picturesOnly ? pictures : ofFilms
	const presets = fitToChoices<Partial<typeof wanted>>(wanted, choices)
	return { choices, presets, films, change: (change: Partial<typeof chosen>) => choose({ ...chosen, ...change }) }
}

/** Whether only pictures are made, as chosen last in this project. The default is `true` if no provider makes films. */
function usePicturesOnly() {
	const key = `vellora:batch-pictures-only:${useOpenProject()}`
	const [chosen, choose] = useState(() => readStored(key))
	const isFilmless = useRunners(({ routes }) => 'image-to-video' in routes && !routes['image-to-video'])
	return {
		picturesOnly: chosen === null ? isFilmless : chosen === 'true',
		choosePicturesOnly(picturesOnly: boolean) {
			choose(String(picturesOnly))
			writeStored(key, String(picturesOnly))
		},
	}
}

/** Orders films of many shots at once, or only their first frames. */
export function BatchGenerateDialog(props: BatchGenerateDialogProps) {
	const { shots, chapters, scene, ratio, pending, error, onCancel, onConfirm } = props
	const { t } = useLocale()
	const [skipExisting, setSkipExisting] = useState(true)
	const { picturesOnly, choosePicturesOnly } = usePicturesOnly()
	const { choices, presets, films, change } = useBatchOutput(ratio, picturesOnly)
	const { aspectRatio, resolution, audio } = presets
	const [orderedRatio, setOrderedRatio] = useState(ratio)
	const close = () => {
		// Choosing an aspect ratio changes the whole storyboard. Closing the dialog changes it back, unless the user has
		// ordered with the new ratio.
		if (orderedRatio !== ratio) keepFilmRatio(orderedRatio)
		onCancel()
	}
	const ofScene = new Set(shots.filter((shot) => shot.scene === scene).map(({ id }) => id))
	const isOfScene = ({ shotId }: ChapterShot) => ofScene.has(shotId)
	const shown = chapters.flatMap(({ shots }) => (scene ? shots.filter(isOfScene) : shots))
	const [chosen, choose] = useState<ReadonlySet<string>>()
	// The selection until the user changes it. Shots being made stay in it, so those that fail can be ordered again.
	const selected = chosen ?? new Set(shown.filter(picturesOnly ? lacksPicture : ({ hasVideo }) => !hasVideo).map(idOf))
	const all = chapters.flatMap(({ shots }) => shots)
	const keep = (isKept: (shot: ChapterShot) => boolean) =>
		choose(chosen && new Set(all.filter((shot) => chosen.has(shot.shotId) && isKept(shot)).map(idOf)))

	// Deselects shots that are being made. If only a part could be sent, the next press then orders the rest.
	const isSent = ({ isFilming, isBeingDrawn }: ChapterShot) => isFilming || (picturesOnly && isBeingDrawn)
	if (all.some((shot) => chosen?.has(shot.shotId) && isSent(shot))) keep((shot) => !isSent(shot))

	// Shots that are being made can't be selected, so that nothing is paid for twice.
	const isSkipped = (shot: ChapterShot) =>
		isSent(shot) || shot.isWordless || (!picturesOnly && skipExisting && shot.hasVideo)
	const selectable = all.filter((shot) => !isSkipped(shot))
	const counted = selectable.filter(({ shotId }) => selected.has(shotId))
	const isAll = selectable.length > 0 && counted.length === selectable.length
	const referencesOf = useReferencesNow()
	const isRedrawn = ({ isPictured }: ChapterShot) => picturesOnly && isPictured
	const wantsPicture = (shot: ChapterShot) => isRedrawn(shot) || !(shot.hasFirstFrame || shot.isBeingDrawn)
	const toDraw = new Set(counted.filter(wantsPicture).map(idOf))
	const estimate = useBatchEstimate({
		seconds: picturesOnly
			? []
			: counted
					.filter(({ hasFormerFilm }) => !hasFormerFilm)
					.map(({ seconds }) => fitToChoices({ durationSec: seconds }, films).durationSec ?? seconds),
		references: shots.filter(({ id }) => toDraw.has(id)).map((shot) => referencesOf(shot, shot.frames).length),
		resolution,
	})
	return (
		<Dialog open onOpenChange={close}>
			<DialogContent
				showCloseButton={pending}
				className="h-[82vh] w-[min(560px,94vw)] max-w-none gap-3 overflow-hidden text-sm sm:max-w-none"
			>
				<DialogTitle>{t(picturesOnly ? 'batch.titleOfPictures' : 'batch.title')}</DialogTitle>
				<DialogDescription>{t(picturesOnly ? 'batch.picturesHint' : 'batch.hint')}</DialogDescription>
				<div className="flex flex-wrap items-center gap-x-4 gap-y-2">
					<Checkbox
						checked={picturesOnly}
						onChange={(isOn) => {
							// Deselects shots that have a picture. To replace it, the user selects them again.
							if (isOn) keep(lacksPicture)
							choosePicturesOnly(isOn)
						}}
					>
						{t('batch.picturesOnly')}
					</Checkbox>
					{!picturesOnly && (
						<Checkbox checked={skipExisting} onChange={setSkipExisting}>
							{t('batch.skipExisting')}
						</Checkbox>
					)}
					<Button
						size="sm"
						className="ml-auto"
						disabled={selectable.length === 0}
						onClick={() => choose(new Set(isAll ? [] : selectable.map(idOf)))}
					>
						{t(isAll ? 'batch.deselectAll' : 'batch.selectAll')}
					</Button>
				</div>
				<div className="flex flex-wrap items-center gap-x-4 gap-y-2">
					{aspectRatio && (
						<Setting label={t('batch.ratio')} title={t('batch.ratioHint')}>
							<Select
								label={t('batch.ratio')}
								value={aspectRatio}
								options={choices.aspectRatio.map((value) => ({
									value,
									label: value,
									icon: <RatioFrame ratio={value} />,
								}))}
								onChange={keepFilmRatio}
								className="w-26"
							/>
						</Setting>
					)}
					{resolution && (
						<Setting label={t('batch.resolution')}>
							{choices.resolution.map((value) => (
								<Chip key={value} pressed={value === resolution} onClick={() => change({ resolution: value })}>
									{value}
								</Chip>
							))}
						</Setting>
					)}
					{audio !== undefined && !picturesOnly && (
						<Setting label={t('batch.audio')} title={t(audio ? 'batch.audioOnHint' : 'batch.audioOffHint')}>
							<Switch label={t('batch.audio')} checked={audio} onChange={(audio) => change({ audio })} />
							{t(audio ? 'batch.on' : 'batch.off')}
						</Setting>
					)}
				</div>
				<ChapterList
					chapters={chapters}
					defaultChapterKey={chapters.find(({ shots }) => shots.some(isOfScene))?.chapterKey}
					isSkipped={isSkipped}
					selected={selected}
					onSelect={choose}
				/>
				{error && <FailureLine boxed>{error}</FailureLine>}
				<div className="flex flex-wrap items-center gap-2">
					<p className="min-w-0 flex-1">
						{t('batch.willGenerate')} <b className="tabular-nums">{counted.length}</b>{' '}
						{t(counted.length === 1 ? 'batch.shotsOne' : 'batch.shots')}
						{estimate && counted.length > 0 && (
							<BatchPrice {...estimate} className="before:whitespace-pre before:content-['_·_']" />
						)}
					</p>
					<DialogFooter className="mt-0">
						<Button disabled={pending} onClick={close}>
							{t('common.cancel')}
						</Button>
						<Button
							look="primary"
							busy={pending}
							disabled={!pending && counted.length === 0}
							onClick={() => {
								setOrderedRatio(ratio)
								const redrawnShots = counted.filter(isRedrawn).map(idOf)
								const options = { ...presets, filmRatio: ratio, picturesOnly, redrawnShots }
								onConfirm(counted.map(idOf), skipExisting, options)
							}}
						>
							{t(pending ? 'shotDetail.generating' : 'chapterVideo.confirmGeneration')}
						</Button>
					</DialogFooter>
				</div>
			</DialogContent>
		</Dialog>
	)
}

const idOf = ({ shotId }: ChapterShot): string => shotId
const lacksPicture = ({ isPictured }: ChapterShot): boolean => !isPictured

const Setting = ({ label, title, children }: { label: string; title?: string; children: ReactNode }) => (
	<div className="flex items-center gap-1.5" data-tooltip={title}>
		<span className="text-muted-foreground">{label}</span>
		{children}
	</div>
)
