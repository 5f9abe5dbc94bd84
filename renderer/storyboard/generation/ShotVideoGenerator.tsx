import { Film } from 'lucide-react'
import { useState } from 'react'
import { frameKey } from '#shared'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { useJobPoll } from '../../nodes/generation/useJobPoll'
import type { ModelRef } from '../../nodes/models'
import { Button, ErrorLine, Progress, Switch } from '../../ui'
import { firstFrame, lastFrame } from '../frameSlots'
import type { DecoratedShot } from '../production/decorateShots'
import { collectShotFieldValues, summariseFieldValues } from '../production/fieldSummaries'
import { type FilmOrder, isUnderWay, orderFilm, readFilms } from '../production/films'
import { FILM_SLOT } from '../production/finishedMedia'
import { adoptFrame } from '../production/shotMedia'
import type { StoryboardRatio } from '../ratio'
import { EXTRA_SCENE_FIELDS, VIDEO_FULL_KINDS, VIDEO_MOTION_KINDS } from '../sceneFields'
import { ReferenceCapNotice, RouteMissingNotice } from './notices'
import { joinPromptParts, parseDurationSec } from './prompts'
import { UploadAssetButton } from './UploadAssetButton'
import type { ModelCandidate } from './useModelCandidates'

interface ShotVideoGeneratorProps {
	shot: DecoratedShot
	prompt: string
	ratio: StoryboardRatio
	model?: ModelCandidate
	/** Who films from words alone where nobody was chosen. */
	route?: ModelRef
	/** Somebody has chosen the model. */
	isChosen: boolean
}

/** Has a shot filmed: from its words, from its first picture, or from its first to its last. */
export function ShotVideoGenerator({ shot, prompt, ratio, model, route, isChosen }: ShotVideoGeneratorProps) {
	const { t } = useLocale()
	const [audio, setAudio] = useState(true)
	const order = useAction(orderFilm)
	const { film } = shot
	const runningId = film && isUnderWay(film) ? film.jobId : undefined
	const isRunning = order.isRunning || runningId !== undefined
	// Whoever watches it hears of it at once.
	const { liveStatus, progress } = useJobPoll(runningId, () => void readFilms())
	const first = firstFrame(shot.id, shot.frames)
	const last = lastFrame(shot.id, shot.frames)
	const cap = model?.maxRefImages ?? null
	const takesFirst = cap === null || cap >= 1
	const takesBoth = cap !== null && cap >= 2

	const make = (mode: FilmOrder['mode'], pictures: Pick<FilmOrder, 'imageAssetUrl' | 'lastImageAssetUrl'> = {}) => {
		const values = collectShotFieldValues(shot, EXTRA_SCENE_FIELDS)
		// Pictures show already who is there and what it looks like.
		const fields = summariseFieldValues(values, mode === 't2v' ? VIDEO_FULL_KINDS : VIDEO_MOTION_KINDS)
		order.run({
			...pictures,
			shotId: shot.id,
			mode,
			prompt: joinPromptParts([prompt, fields]),
			durationSec: shot.durationSec || parseDurationSec(shot.runtime),
			ratio,
			audio,
			// Else each way of filming has a route of its own.
			...(model && (isChosen || cap !== null) && { providerId: model.providerId, model: model.modelId }),
		})
	}
	const isBlank = !prompt.trim()
	const blocked = { model: (model ?? route)?.modelId ?? '', cap: cap ?? 0 }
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
			{!route && !model && <RouteMissingNotice task={t('storyboard.textToVideo')} />}
			<div className="flex items-center gap-2 text-muted-foreground text-xs">
				{t('storyboard.audio')}
				<Switch label={t('storyboard.audio')} checked={audio} onChange={setAudio} />
			</div>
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
					disabled={isRunning || isBlank || !(model || route)}
					onClick={() => make('t2v')}
				>
					<Film />
					{t('storyboard.regenerateVideo')}
				</Button>
			</div>
			{isRunning ? (
				<div className="space-y-1.5 text-muted-foreground text-xs">
					{liveStatus === 'active' ? t('storyboard.generatingProgress', { progress }) : t('storyboard.queuedEllipsis')}
					<Progress label={t('storyboard.generating')} value={liveStatus === 'active' ? progress : undefined} />
				</div>
			) : (
				error && <ErrorLine boxed>{error}</ErrorLine>
			)}
			<UploadAssetButton
				accept="video/*"
				label={t('storyboard.uploadVideo')}
				title={t('storyboard.uploadFinalVideoHint')}
				onUploaded={(url) => void adoptFrame(frameKey(shot.id, FILM_SLOT), url)}
			/>
		</div>
	)
}
