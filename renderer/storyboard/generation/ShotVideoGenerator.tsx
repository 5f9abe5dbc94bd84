/*
 * Offers up to three ways to make a film and follows the job until it ends. For each mode it
 * compares the pictures that the shot has with what the model's offer takes, and fits the wanted
 * output to that offer. One mode is the usual one, and its button sits in the foot of the drawer,
 * while the others are listed above. A click runs `orderFilm`. As long as the order or its job is
 * under way, the foot shows the progress instead of the button.
 */
import { Film } from 'lucide-react'
import { useState } from 'react'
import { FILM_SLOT, frameKey, hasEnded } from '#shared'
import { choicesOf, type FilmOutput, fitToChoices, type OutputPresets, picturesIn } from '#vendors'
import { ipcClient } from '../../core/ipcClient'
import { delayReason, delayText, useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { FailureLine } from '../../frame/windows/FailureLine'
import { useJobPoll } from '../../nodes/generation/useJobPoll'
import { type ModelRef, useOffer } from '../../nodes/models'
import { CostEstimate } from '../../nodes/overlay/CostEstimate'
import { OutputChoices } from '../../nodes/overlay/OutputChoices'
import { Button, keepFocus, Progress } from '../../ui'
import { firstFrame, lastFrame } from '../frameSlots'
import { useOpenProject } from '../openProject'
import type { DecoratedShot } from '../production/decorateShots'
import { type FilmOrder, orderFilm, readFilms } from '../production/films'
import { bringFrame } from '../production/shotMedia'
import { Candidates } from './Candidates'
import { DrawerFoot } from './DrawerFoot'
import { ReferenceCapNotice, RouteMissingNotice } from './notices'
import { secondsOf } from './prompts'
import { UploadAssetButton } from './UploadAssetButton'

interface ShotVideoGeneratorProps {
	shot: DecoratedShot
	prompt: string
	ratio: string
	/** The model that the user has chosen. `undefined` stands for the default one, which may differ between the modes. */
	chosen?: ModelRef
	/** The model that makes films from text. `undefined` if no provider has one. */
	serving?: ModelRef
	/** The candidates for the shot's film. */
	made: readonly string[]
}

/** What the model gets in each mode: only text, the first frame, or the first and the last frame. */
const GIVEN = { t2v: 'words', i2v: 'frame', flf: 'frames' } as const
const LABELS = {
	t2v: 'storyboard.regenerateVideo',
	i2v: 'storyboard.generateFromFirst',
	flf: 'storyboard.generateFromFirstLast',
} as const
type Mode = FilmOrder['mode']
/**
 * The order in which the buttons of the less usual modes are listed.
 */
const MODES: Mode[] = ['flf', 'i2v', 't2v']

/** Orders a film of a shot from its text, from its first picture, or from its first and last pictures. */
export function ShotVideoGenerator({ shot, prompt, ratio, chosen, serving, made }: ShotVideoGeneratorProps) {
	const { t } = useLocale()
	const projectId = useOpenProject()
	const place = frameKey(shot.id, FILM_SLOT)
	// Used for a clicked candidate and for an uploaded film alike.
	const pick = (url: string) => bringFrame(place, url, projectId)
	const [chosenOutput, choose] = useState<Partial<OutputPresets>>({})
	const usual = { aspectRatio: ratio, resolution: '720P', audio: true, durationSec: secondsOf(shot) }
	// Choices are laid over the usual values, so an untouched setting still follows the shot, such
	// as the length from `secondsOf`.
	const wanted: Partial<OutputPresets> = { ...usual, ...chosenOutput }
	// Hooks must run in the same order in each render, so all three offers are read here, even for
	// modes that the shot has no pictures for.
	const offers = {
		t2v: useOffer('text-to-video', chosen),
		i2v: useOffer('image-to-video', chosen),
		flf: useOffer('first-last-to-video', chosen),
	}
	const order = useAction(orderFilm)
	const { film } = shot
	// A film that has ended, well or not, has no running job, so the button comes back.
	const runningId = film && !hasEnded(film) ? film.jobId : undefined
	// The order itself counts too. Otherwise the buttons could be clicked again between the click
	// and the moment the job appears on the shot.
	const isRunning = order.isRunning || runningId !== undefined
	const first = firstFrame(shot.id, shot.frames)
	const last = lastFrame(shot.id, shot.frames)
	const takesFirst = offers.i2v.takes.includes('frame')
	const takesBoth = offers.flf.takes.includes('frames')
	// Each mode is fitted to its own offer, so the same wish can give a different resolution or
	// length from one mode to another.
	const outputOf = (mode: Mode) => {
		const choices = choicesOf(offers[mode], GIVEN[mode])
		return { choices, presets: fitToChoices(wanted, choices) }
	}

	const isBlank = !prompt.trim()
	// There are three cases. A mode whose pictures are missing is `undefined` and gets no button.
	// A mode with its pictures that the model can't serve gets a disabled button without an
	// estimate. Otherwise the button can be used.
	const ways = {
		flf: first && last ? { isPossible: takesBoth, imageAssetUrl: first, lastImageAssetUrl: last } : undefined,
		i2v: first ? { isPossible: takesFirst, imageAssetUrl: first } : undefined,
		t2v: { isPossible: serving !== undefined },
	}
	// Starting from the first frame is preferred. If there is no such frame, or the model doesn't
	// take it, the usual mode is text alone.
	const usualMode = ways.i2v?.isPossible ? 'i2v' : 't2v'
	const buttonFor = (mode: Mode) => {
		// What is left after `isPossible` is just the picture addresses of this mode, so an order
		// from text carries none, even if the shot has pictures.
		const { isPossible, ...pictures } = ways[mode] ?? {}
		if (isPossible === undefined) return null
		const { aspectRatio, resolution, durationSec, audio } = outputOf(mode).presets
		const output: FilmOutput = { ratio: aspectRatio, resolution, durationSec, audio }
		const { providerId, modelId: model } = chosen ?? {}
		// The order about to be sent, not the film of the shot, whose name it hides here. The
		// estimate is given the same values, so it prices what the click would order.
		const film = { ...pictures, shotId: shot.id, mode, prompt, ...output, providerId, model }
		return (
			<div key={mode} className="flex items-center gap-2.5">
				<Button
					look={mode === usualMode ? 'primary' : 'outline'}
					disabled={isRunning || isBlank || !isPossible}
					onMouseDown={keepFocus}
					onClick={() => order.run(film)}
				>
					<Film />
					{t(LABELS[mode])}
				</Button>
				{isPossible && <CostEstimate request={{ ...film, type: 'video_gen' }} />}
			</div>
		)
	}
	// Both notices about pictures use this model and cap. They differ in the action they name and
	// in how many pictures it needs.
	const blocked = { model: serving?.modelId ?? '', cap: picturesIn(offers.i2v) }
	// An error from placing the order comes before one from the last film. A failed film without a
	// message gets a general text. The line shows only while nothing is running.
	const error = order.error || (film?.status === 'failed' && (film.error ?? t('storyboard.videoGenerationFailed')))
	// The controls show the choices of `i2v` if there is a first frame, otherwise those of `t2v`.
	// A change is merged into the earlier choices and then fitted again for each mode.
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
			{MODES.filter((mode) => mode !== usualMode).map(buttonFor)}
			<UploadAssetButton
				accept="video/*"
				label={t('storyboard.uploadVideo')}
				title={t('storyboard.uploadFinalVideoHint')}
				onUploaded={pick}
			/>
			<Candidates
				label={t('storyboard.candidateFilms')}
				urls={made}
				adopted={shot.frames[place]}
				ratio={ratio}
				draw={(url) => <video src={url} preload="metadata" muted playsInline className="absolute inset-0 size-full" />}
				onPick={pick}
			/>
			<DrawerFoot>
				{isRunning ? (
					<UnderWay jobId={runningId} />
				) : (
					<>
						{error && <FailureLine boxed>{error}</FailureLine>}
						{buttonFor(usualMode)}
					</>
				)}
			</DrawerFoot>
		</div>
	)
}

/** Shows the progress of the film. `jobId` is `undefined` until the job is in the queue. */
function UnderWay({ jobId }: { jobId: string | undefined }) {
	// The job can be cancelled only once its id is known, so the button is missing until then.
	const { t, locale } = useLocale()
	// Reads the films as soon as the job ends, so that the user needn't wait for the next regular read.
	const { liveStatus, progress, delay } = useJobPoll(jobId, () => void readFilms())
	const isActive = liveStatus === 'active'
	const reason = delay && delayReason(delay, locale)
	// The text about a delay takes the place of the progress or queue text. The bar gets a value
	// only while the job is active, because a job that still waits has no progress to show.
	return (
		<div className="space-y-1.5 text-muted-foreground text-xs">
			<div className="flex min-h-6 items-center justify-between gap-2">
				{delay
					? delayText(delay, locale)
					: t(isActive ? 'storyboard.generatingProgress' : 'storyboard.queuedEllipsis', { progress })}
				{jobId && (
					<Button size="sm" look="quiet" onClick={() => void ipcClient.jobs.cancel.invoke(jobId)}>
						{t('common.cancel')}
					</Button>
				)}
			</div>
			{reason && <p className="break-words">{reason}</p>}
			<Progress label={t('storyboard.generating')} value={isActive ? progress : undefined} />
		</div>
	)
}
