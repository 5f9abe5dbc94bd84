import { Film } from 'lucide-react'
import { useState } from 'react'
import { frameKey } from '#shared'
import { choicesOf, type FilmOutput, fitToChoices, type OutputPresets, picturesIn } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import { delayText, useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { FailureLine } from '../../frame/windows/FailureLine'
import { useJobPoll } from '../../nodes/generation/useJobPoll'
import { type ModelRef, useOffer } from '../../nodes/models'
import { OutputChoices } from '../../nodes/overlay/OutputChoices'
import { Button, Progress } from '../../ui'
import { firstFrame, lastFrame } from '../frameSlots'
import { useOpenProject } from '../openProject'
import type { DecoratedShot } from '../production/decorateShots'
import { type FilmOrder, isUnderWay, orderFilm, readFilms } from '../production/films'
import { FILM_SLOT } from '../production/finishedMedia'
import { bringFrame } from '../production/shotMedia'
import { ReferenceCapNotice, RouteMissingNotice } from './notices'
import { secondsOf } from './prompts'
import { UploadAssetButton } from './UploadAssetButton'

interface ShotVideoGeneratorProps {
	shot: DecoratedShot
	prompt: string
	ratio: string
	/** Nothing: each way of filming has a route of its own. */
	chosen?: ModelRef
	/** Who films from words alone; nothing when nobody does. */
	serving?: ModelRef
}

/** What each way of filming brings. */
const GIVEN = { t2v: 'words', i2v: 'frame', flf: 'frames' } as const

/** Has a shot filmed: from its words, from its first picture, or from its first to its last. */
export function ShotVideoGenerator({ shot, prompt, ratio, chosen, serving }: ShotVideoGeneratorProps) {
	const { t, locale } = useLocale()
	const projectId = useOpenProject()
	const [chosenOutput, choose] = useState<Partial<OutputPresets>>({})
	const usual = { aspectRatio: ratio, resolution: '720P', audio: true, durationSec: secondsOf(shot) }
	const wanted: Partial<OutputPresets> = { ...usual, ...chosenOutput }
	const offers = {
		t2v: useOffer('text-to-video', chosen),
		i2v: useOffer('image-to-video', chosen),
		flf: useOffer('first-last-to-video', chosen),
	}
	const order = useAction(orderFilm)
	const { film } = shot
	const runningId = film && isUnderWay(film) ? film.jobId : undefined
	const isRunning = order.isRunning || runningId !== undefined
	// Whoever watches it hears of it at once.
	const { liveStatus, progress, delay } = useJobPoll(runningId, () => void readFilms())
	const first = firstFrame(shot.id, shot.frames)
	const last = lastFrame(shot.id, shot.frames)
	const takesFirst = offers.i2v.takes.includes('frame')
	const takesBoth = offers.flf.takes.includes('frames')
	const outputOf = (mode: FilmOrder['mode']) => {
		const choices = choicesOf(offers[mode], GIVEN[mode])
		return { choices, presets: fitToChoices(wanted, choices) }
	}

	const make = (mode: FilmOrder['mode'], pictures: Pick<FilmOrder, 'imageAssetUrl' | 'lastImageAssetUrl'> = {}) => {
		const { aspectRatio, resolution, durationSec, audio } = outputOf(mode).presets
		const output: FilmOutput = { ratio: aspectRatio, resolution, durationSec, audio }
		order.run({
			...pictures,
			shotId: shot.id,
			mode,
			prompt,
			...output,
			providerId: chosen?.providerId,
			model: chosen?.modelId,
		})
	}
	const isBlank = !prompt.trim()
	const blocked = { model: serving?.modelId ?? '', cap: picturesIn(offers.i2v) }
	const error = order.error || (film?.status === 'failed' && (film.error ?? t('storyboard.videoGenerationFailed')))
	return (
		<div className="space-y-3">
			{first && (
				<p className="text-muted-foreground text-xs">
					{t(last ? 'storyboard.firstLastReady' : 'storyboard.firstFrameReady')}
				</p>
			)}
			{last && !takesBoth && <ReferenceCapNotice {...blocked} action={t('storyboard.firstLastFrame')} need={2} />}
			{first && !takesFirst && <ReferenceCapNotice {...blocked} action={t('storyboard.imageToVideo')} need={1} />}
			{!serving && <RouteMissingNotice task={t('storyboard.textToVideo')} />}
			<OutputChoices
				{...outputOf(first ? 'i2v' : 't2v')}
				look="outline"
				onChange={(change) => choose({ ...chosenOutput, ...change })}
			/>
			<div className="flex flex-wrap gap-2">
				{first && last && (
					<Button
						disabled={isRunning || isBlank || !takesBoth}
						onClick={() => make('flf', { imageAssetUrl: first, lastImageAssetUrl: last })}
					>
						<Film />
						{t('storyboard.generateFromFirstLast')}
					</Button>
				)}
				{first && (
					<Button
						look="primary"
						disabled={isRunning || isBlank || !takesFirst}
						onClick={() => make('i2v', { imageAssetUrl: first })}
					>
						<Film />
						{t('storyboard.generateFromFirst')}
					</Button>
				)}
				<Button
					look={first ? 'outline' : 'primary'}
					disabled={isRunning || isBlank || !serving}
					onClick={() => make('t2v')}
				>
					<Film />
					{t('storyboard.regenerateVideo')}
				</Button>
			</div>
			{isRunning ? (
				<div className="space-y-1.5 text-muted-foreground text-xs">
					<div className="flex min-h-6 items-center justify-between gap-2">
						{delay
							? delayText(delay, locale)
							: liveStatus === 'active'
								? t('storyboard.generatingProgress', { progress })
								: t('storyboard.queuedEllipsis')}
						{runningId && (
							<Button size="sm" look="quiet" onClick={() => void ipcClient.jobs.cancel.invoke(runningId)}>
								{t('common.cancel')}
							</Button>
						)}
					</div>
					<Progress label={t('storyboard.generating')} value={liveStatus === 'active' ? progress : undefined} />
				</div>
			) : (
				error && <FailureLine boxed>{error}</FailureLine>
			)}
			<UploadAssetButton
				accept="video/*"
				label={t('storyboard.uploadVideo')}
				title={t('storyboard.uploadFinalVideoHint')}
				onUploaded={(url) => bringFrame(frameKey(shot.id, FILM_SLOT), url, projectId)}
			/>
		</div>
	)
}
