/*
 * Prepares everything that the picture generator and the film generator share: the place of the
 * result, the model, the prompt and the candidates made so far. `kind` decides between the two,
 * and `useGenModel` tells which model is set for it. From the pictures at hand the panel works out
 * the task, from the task the model that will serve it, and from that model's type the text that
 * the prompt starts with. The generators then send the orders themselves.
 */
import { Image, RotateCcw, Video } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { FILM_SLOT, frameKey, peopleIn } from '#shared'
import { useLocale } from '../../core/locale'
import { isSameModel, picturesFor, useRunner } from '../../nodes/models'
import { Badge, IconButton, TextArea } from '../../ui'
import { useReferencesNow } from '../castReferences'
import { FrameImage } from '../FrameImage'
import { firstFrame } from '../frameSlots'
import type { DecoratedShot } from '../production/decorateShots'
import { setCurrentRefCap } from '../production/shotSlots'
import { useCanvasShotProduction } from '../production/useCanvasShotProduction'
import { shapeOf } from '../ratio'
import type { ExtractedImage } from '../references'
import { useFilmTerms } from '../useFilmTerms'
import { wordsOfShot } from '../wordsOfShot'
import { FilmPlayer } from './FilmPlayer'
import { GenModelPicker } from './GenModelPicker'
import { imageLabel } from './prompts'
import type { RailKind } from './railModel'
import { ShotImageGenerator } from './ShotImageGenerator'
import { ShotVideoGenerator } from './ShotVideoGenerator'
import { useGenModel } from './useGenModel'
import { usePromptDraft } from './usePromptDraft'

interface ShotGeneratorPanelProps {
	shot: DecoratedShot
	kind: RailKind
	/** The slot of the picture. */
	imgIdx: number
	ratio: string
	/** The pictures of the screenplay. */
	extractedPool: readonly ExtractedImage[]
}

/**
 * One constant list, so that a place without candidates gets the same array in each render instead
 * of a new one.
 */
const NONE: string[] = []

/** Makes one part of a shot: the picture of a slot, or its film. */
export function ShotGeneratorPanel({ shot, kind, imgIdx, ratio, extractedPool }: ShotGeneratorPanelProps) {
	const { t } = useLocale()
	const { cameraOf } = useFilmTerms()
	const isFilm = kind === 'video'
	// A film has a slot number of its own, so `imgIdx` has no effect on where a film is stored or
	// looked up.
	const slot = isFilm ? FILM_SLOT : imgIdx
	// The key under which the draft of the prompt, the candidates and the shown result of this
	// slot are found.
	const place = frameKey(shot.id, slot)
	const { model, candidates, configuredRoute, overridden, staleLabel, choose } = useGenModel(kind)
	// Only the user's own choice is passed on. The default stays `undefined`, so that each task
	// can find its own default model.
	const chosen = overridden ? model : undefined
	// The model that gets pictures. Orders without pictures may go to another one.
	const composer = useRunner(isFilm ? 'image-to-video' : 'image-to-image', chosen)
	const refCap = picturesFor(composer, isFilm ? 'Video' : 'Image')
	const isFramed = firstFrame(shot.id, shot.frames) !== null
	const isAfterPictures = useReferencesNow()(shot, shot.frames, { model: chosen }).length > 0
	// The task depends on what the shot has now: a first frame turns a film order into
	// image-to-video, and at least one reference turns a picture order into image-to-image. The
	// serving model can change with it, even if the user chose nothing.
	const filmTask = isFramed ? 'image-to-video' : 'text-to-video'
	const pictureTask = isAfterPictures ? 'image-to-image' : 'text-to-image'
	// Can differ from `composer`, which is asked for the task with pictures even when there are
	// none yet. This one follows the task at hand.
	const maker = useRunner(isFilm ? filmTask : pictureTask, chosen)
	// Depends on the maker's type, so `maker` must be known first. The seed can therefore change
	// when the model or the pictures do.
	const seed = wordsOfShot(shot, isFilm ? 'video' : 'image', { slot: imgIdx, isFramed, vendorType: maker.type })
	const [prompt, write] = usePromptDraft(place, seed)
	// Only a picture model limits how many references can be picked, because films are made without them.
	useEffect(() => {
		// There is no cleanup, so a switch to a film doesn't reset the cap that was set for
		// pictures.
		if (!isFilm) setCurrentRefCap(refCap)
	}, [isFilm, refCap])

	const made = useCanvasShotProduction().production.variantsByKey[place] ?? NONE
	// `chosen` and `serving` differ on purpose: the first is empty for a default model, the second
	// names the default as well and is empty only if there is neither a model nor a configured
	// route.
	const shared = { shot, prompt, ratio, chosen, serving: model ?? configuredRoute, made }
	// The keys below decide when a generator loses its local state, such as the chosen resolution.
	// The picture generator starts afresh for each slot, the film generator for each shot. The
	// picker shows the candidate that matches `maker`, and falls back to `model` if none does.
	return (
		<div className="space-y-3">
			<header className="flex items-center gap-2">
				{isFilm ? <Video aria-hidden /> : <Image aria-hidden />}
				<h3 className="font-semibold">{t(isFilm ? 'storyboard.videoGenerator' : 'storyboard.imageGenerator')}</h3>
				<span className="min-w-0 truncate font-mono text-muted-foreground text-xs">
					{shot.code} · {isFilm ? shot.runtime : imageLabel(imgIdx)}
				</span>
			</header>
			<Preview shot={shot} slot={slot} ratio={ratio} />
			<div className="flex flex-wrap items-center gap-1.5">
				<span className="min-w-0 truncate font-medium">{shot.name || shot.place}</span>
				{cameraOf(shot.parsed).map((word) => (
					<Badge key={word}>{word}</Badge>
				))}
			</div>
			<div className="flex items-center gap-2">
				<GenModelPicker
					candidates={candidates}
					value={model && (candidates.find((candidate) => isSameModel(candidate, maker)) ?? model)}
					staleLabel={staleLabel}
					overridden={overridden}
					onSelect={choose}
					onClear={() => choose(null)}
				/>
				<IconButton label={t('storyboard.resetPrompt')} onClick={() => write(undefined)} className="ml-auto">
					<RotateCcw />
				</IconButton>
			</div>
			<div className="space-y-1">
				<TextArea
					rows={4}
					aria-label={t('storyboard.promptHeading')}
					data-prompt
					placeholder={t(isFilm ? 'storyboard.describeMotionPlaceholder' : 'storyboard.shotImagePromptPlaceholder')}
					value={prompt}
					onChange={({ target }) => write(target.value)}
				/>
				<p className="text-muted-foreground text-xs tabular-nums">
					{t('storyboard.promptBudget', { chars: prompt.length, tokens: tokensIn(prompt) })}
				</p>
			</div>
			{isFilm ? (
				<ShotVideoGenerator key={shot.id} {...shared} />
			) : (
				<ShotImageGenerator key={place} {...shared} refCap={refCap} slot={imgIdx} extractedPool={extractedPool} />
			)}
			<dl className="grid grid-cols-[auto_1fr] gap-x-3 gap-y-1 border-t pt-3 text-xs">
				<Fact label={t('storyboard.description')}>{shot.desc || '—'}</Fact>
				<Fact label={t('storyboard.appears')}>{peopleIn(shot.chars).join(' · ') || '—'}</Fact>
			</dl>
		</div>
	)
}

/**
 * One term and its value. It must stand inside a `dl`, whose grid puts the two side by side.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
	<>
		<dt className="text-muted-foreground">{label}</dt>
		<dd className="select-text">{children}</dd>
	</>
)

/** The picture or film that the slot shows now. */
function Preview({ shot, slot, ratio }: { shot: DecoratedShot; slot: number; ratio: string }) {
	const { t } = useLocale()
	const url = shot.frames[frameKey(shot.id, slot)]
	// A film gets the picture of slot 0 as its poster, so the player has something to show before
	// the first film is made.
	if (slot === FILM_SLOT) return <FilmPlayer url={url} name={shot.code} posterUrl={shot.frames[frameKey(shot.id, 0)]} />
	return (
		<div
			style={{ aspectRatio: shapeOf(ratio) }}
			className="relative mx-auto grid h-40 max-w-full place-items-center overflow-hidden rounded-md bg-muted text-muted-foreground text-xs"
		>
			{url ? (
				<FrameImage key={url} url={url} width={200} alt={t('storyboard.generatedFrames')} />
			) : (
				t('storyboard.notGenerated')
			)}
			{slot === 0 && (
				<Badge tone="neutral" className="absolute top-1.5 left-1.5">
					{t('storyboard.firstFrameBadge')}
				</Badge>
			)}
		</div>
	)
}

/** Estimates the tokens: a quarter for each character below U+2E80, such as Latin letters, and one for each other. */
const tokensIn = (text: string): number =>
	Math.ceil([...text].reduce((sum, character) => sum + (character < '\u2e80' ? 0.25 : 1), 0))
