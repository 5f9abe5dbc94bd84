/*
 * Gathers the references, the output settings and the texts for a slot, and orders pictures from
 * them. The references come first, because they decide the task, the task decides the model's
 * offer, and the offer limits the ratios and resolutions. The result goes into both the request
 * and the cost estimate. Progress and errors are read by the slot's key through `usePictureRun`,
 * not from the click. Uploaded, wired and earlier pictures reach the slot through the same key.
 */
import { Sparkles } from 'lucide-react'
import { useState } from 'react'
import { frameKey, withoutVoiceNote } from '#shared'
import { choicesOf, fitToChoices } from '#vendors'
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { type ModelRef, useOffer } from '../../nodes/models'
import { CostEstimate } from '../../nodes/overlay/CostEstimate'
import { RatioFrame } from '../../nodes/overlay/RatioFrame'
import { useOutputWords } from '../../nodes/overlay/useOutputWords'
import { Button, keepFocus, Select } from '../../ui'
import { Choices } from '../Choices'
import { useCastReferences } from '../castReferences'
import { FrameImage } from '../FrameImage'
import { useOpenProject } from '../openProject'
import { orderPictures, usePictureRun } from '../placedPictures'
import { briefOf } from '../production/briefs'
import type { DecoratedShot } from '../production/decorateShots'
import { addVariants, pickFrame, pickWired } from '../production/shotMedia'
import type { ExtractedImage } from '../references'
import { useStoryMaterial } from '../storyMaterial'
import { Candidates } from './Candidates'
import { CastPicker } from './CastPicker'
import { DrawerFoot } from './DrawerFoot'
import { ReferenceCapNotice, RouteMissingNotice } from './notices'
import { CANDIDATE_COUNTS, stripMentions } from './prompts'
import { ReferencePicker } from './ReferencePicker'
import { UploadAssetButton } from './UploadAssetButton'
import { useShotReferences } from './useShotReferences'
import { WiredPictures } from './WiredPictures'

interface ShotImageGeneratorProps {
	shot: DecoratedShot
	slot: number
	prompt: string
	ratio: string
	/** The model that the user has chosen. `undefined` stands for the default one. */
	chosen?: ModelRef
	/** The model that makes pictures from text. `undefined` if no provider has one. */
	serving?: ModelRef
	/** How many references the model takes. */
	refCap: number
	extractedPool: readonly ExtractedImage[]
	/** The slot's candidates. */
	made: readonly string[]
}

/** Makes pictures for a slot of a shot. The slot shows the first one, and the others become candidates. */
export function ShotImageGenerator(props: ShotImageGeneratorProps) {
	const { shot, slot, prompt, chosen, serving, refCap, extractedPool, made } = props
	const { t } = useLocale()
	const { wordOf } = useOutputWords()
	const place = frameKey(shot.id, slot)
	const projectId = useOpenProject()
	// Holds only what the user has changed. Everything else keeps following the defaults, for
	// example when the ratio of the project changes.
	const [chosenOutput, choose] = useState<{ aspectRatio?: string; resolution?: string }>({})
	// The user's choices come last and win. With a ratio of 16:9 and nothing chosen this gives
	// 16:9 and 1K. After a choice of 1:1 it gives 1:1 and 1K.
	const wanted = { aspectRatio: props.ratio, resolution: '1K', ...chosenOutput }
	const [count, setCount] = useState(1)
	// Read by place, so the button and the error line belong to this slot and not to another one
	// of the shot.
	const { isRunning, error } = usePictureRun(place)
	const shown = useCastReferences(shot, chosen)
	const material = useStoryMaterial()
	// The pool joins wired pictures, pictures of the screenplay and style pictures, in this order.
	// `useShotReferences` gets it together with the pictures of the cast and the place.
	const pool = [...material.pictures, ...extractedPool, ...material.stylePictures]
	const references = useShotReferences(shot, refCap, { ...shown, pool })
	// Counts what is really sent, not what was picked. If the last reference is taken out, the
	// offer and the choices below change to those for text alone.
	const isAfterPictures = references.sent.length > 0
	const offer = useOffer(isAfterPictures ? 'image-to-image' : 'text-to-image', chosen)
	const choices = choicesOf(offer, isAfterPictures ? 'references' : 'words')
	// What the user wants may not be on offer, so it is fitted to the choices. The ratio falls
	// back to that of the project. The resolution may stay `undefined`, and then its control is
	// hidden.
	const { aspectRatio = props.ratio, resolution } = fitToChoices<Partial<typeof wanted>>(wanted, choices)

	// This brief goes with a picture that is adopted, and carries the ratio of the project. The
	// request has a brief of its own, with the ratio the user wants.
	const brief = briefOf(shot, { filmRatio: props.ratio, material })
	// Also takes an uploaded picture if the slot is empty. If the slot already shows one, an
	// upload only joins the candidates, so it doesn't replace the picture in use.
	const pick = (url: string) => pickFrame(place, url, brief, projectId)
	// The names whose mentions are taken out of the prompt: those of the references and those of
	// the shot's characters, without their voice notes.
	const names = [...references.names, ...shot.chars.map(withoutVoiceNote)]
	// The picture order and the estimate must agree, so both take the fitted resolution and the
	// references that are sent. The number of pictures is passed to `orderPictures` separately.
	const request = {
		prompt: stripMentions(prompt, names),
		styleLine: material.styleLine,
		ratio: aspectRatio,
		resolution,
		refAssetUrls: references.sent,
		briefs: [briefOf(shot, { filmRatio: wanted.aspectRatio, material })],
		model: chosen,
	}
	// With the default model both are `undefined`, and the estimate is asked for without naming a
	// model.
	const { providerId, modelId: model } = chosen ?? {}
	const priced = { type: 'image_gen', providerId, model, resolution, refAssetUrls: references.sent, count } as const
	// The ratio and resolution controls appear only if there are at least two values to choose
	// from. A blank prompt disables the button, but not during a run, when `busy` marks it
	// instead. The estimate is hidden during a run.
	return (
		<div className="space-y-3">
			{!serving && <RouteMissingNotice task={t('storyboard.textToImage')} />}
			<ReferencePicker shot={shot} cap={refCap} />
			<CastPicker shotId={shot.id} pictures={[...shown.cast, ...shown.place]} sent={references.sent} />
			{references.isBlocked && (
				<ReferenceCapNotice
					model={serving?.modelId ?? ''}
					cap={refCap}
					action={t('storyboard.imageFromReferences')}
					need={references.picked}
				/>
			)}
			<WiredPictures
				pictures={material.pictures}
				sent={references.sent}
				adopted={shot.frames[place]}
				onAdopt={(url) => void pickWired(place, url, brief, projectId)}
			/>
			<PoolImages images={extractedPool.filter(({ assetUrl }) => !references.sent.includes(assetUrl))} />
			<div className="flex flex-wrap items-center gap-2">
				{choices.aspectRatio.length > 1 && (
					<>
						<span className="text-muted-foreground text-xs">{t('storyboard.aspectRatio')}</span>
						<Select
							label={t('storyboard.aspectRatioHint')}
							value={aspectRatio}
							options={choices.aspectRatio.map((value) => {
								return { value, label: wordOf.aspectRatio(value), icon: <RatioFrame ratio={value} /> }
							})}
							onChange={(aspectRatio) => choose({ ...chosenOutput, aspectRatio })}
							className="w-26"
						/>
					</>
				)}
				{resolution && choices.resolution.length > 1 && (
					<Choices
						label={t('storyboard.resolution')}
						values={choices.resolution}
						value={resolution}
						onChange={(resolution) => choose({ ...chosenOutput, resolution })}
					/>
				)}
				<Choices label={t('storyboard.candidateCount')} values={CANDIDATE_COUNTS} value={count} onChange={setCount} />
			</div>
			<UploadAssetButton
				accept="image/*"
				label={t('storyboard.uploadImage')}
				title={t('storyboard.uploadImagePreviewHint')}
				onUploaded={(url) => (shot.frames[place] ? void addVariants(place, [url], projectId) : pick(url))}
			/>
			<Candidates
				label={t('storyboard.candidateFrames')}
				urls={made}
				adopted={shot.frames[place]}
				ratio={props.ratio}
				draw={(url) => <FrameImage url={url} width={90} alt="" />}
				onPick={pick}
			/>
			<DrawerFoot>
				{error && (
					<FailureLine boxed isAnnounced>
						{error}
					</FailureLine>
				)}
				<div className="flex items-center gap-2.5">
					<Button
						look="primary"
						busy={isRunning}
						disabled={!isRunning && !prompt.trim()}
						onMouseDown={keepFocus}
						onClick={() => void orderPictures({ shotId: shot.id, imgIdx: slot }, request, count)}
					>
						{!isRunning && <Sparkles />}
						{isRunning
							? t('storyboard.generating')
							: count > 1
								? t('storyboard.generateCandidates', { count })
								: t('storyboard.regenerateImage')}
					</Button>
					{!isRunning && <CostEstimate request={priced} />}
				</div>
			</DrawerFoot>
		</div>
	)
}

/** Pictures of the screenplay that the model is not given. */
function PoolImages({ images }: { images: readonly ExtractedImage[] }) {
	const { t } = useLocale()
	// The caller leaves out pictures that are sent, so this is empty if all of them are, and the
	// dashed box disappears.
	if (images.length === 0) return null
	return (
		<section className="space-y-1.5 rounded-md border border-dashed p-2">
			<h4 className="text-muted-foreground text-xs">{t('storyboard.textExtractionPool')}</h4>
			<div className="flex flex-wrap gap-1">
				{images.map(({ assetUrl, name }) => (
					<span
						key={assetUrl}
						data-tooltip={t('storyboard.textExtractionRef', { name })}
						className="relative size-10 overflow-hidden rounded-sm bg-muted"
					>
						<FrameImage url={assetUrl} width={40} alt={name} />
					</span>
				))}
			</div>
		</section>
	)
}
