import { Sparkles } from 'lucide-react'
import { useState } from 'react'
import { cn, DEFAULT_PROJECT_ID, frameKey } from '#shared'
import { IMAGE_RATIOS } from '../../canvas/schemas/nodeDataSchemas'
import { useLocale } from '../../core/locale'
import type { ModelRef } from '../../nodes/models'
import { Button, ErrorLine, Select } from '../../ui'
import { Choices } from '../Choices'
import { FrameImage } from '../FrameImage'
import { makePictures, usePictureRun } from '../pictureRuns'
import type { DecoratedShot } from '../production/decorateShots'
import { collectShotFieldValues, summariseFieldValues } from '../production/fieldSummaries'
import { addVariants, adoptFrame } from '../production/shotMedia'
import { useCanvasShotProduction } from '../production/useCanvasShotProduction'
import type { StoryboardRatio } from '../ratio'
import { EXTRA_SCENE_FIELDS, IMAGE_CHIP_KINDS } from '../sceneFields'
import { ReferenceCapNotice, RouteMissingNotice } from './notices'
import { CANDIDATE_COUNTS, joinPromptParts, stripMentions } from './prompts'
import { ReferencePicker } from './ReferencePicker'
import { UploadAssetButton } from './UploadAssetButton'
import type { ModelCandidate } from './useModelCandidates'
import { type ExtractedImage, useShotReferences } from './useShotReferences'

const RESOLUTIONS = ['1K', '2K', '4K']

interface ShotImageGeneratorProps {
	shot: DecoratedShot
	slot: number
	prompt: string
	ratio: StoryboardRatio
	model?: ModelCandidate
	/** Who makes pictures where nobody was chosen. */
	route?: ModelRef
	extractedPool: readonly ExtractedImage[]
}

/** Makes pictures for a shot's slot; the first of them takes it, the others wait beside it. */
export function ShotImageGenerator(props: ShotImageGeneratorProps) {
	const { shot, slot, prompt, model, route, extractedPool } = props
	const { t } = useLocale()
	const place = frameKey(shot.id, slot)
	const [ratio, setRatio] = useState<string>(props.ratio)
	const [resolution, setResolution] = useState(RESOLUTIONS[0]!)
	const [count, setCount] = useState(1)
	const { isRunning, error } = usePictureRun(place)
	const references = useShotReferences(shot, model?.maxRefImages ?? null, extractedPool)

	const generate = () => {
		const fields = summariseFieldValues(collectShotFieldValues(shot, EXTRA_SCENE_FIELDS), IMAGE_CHIP_KINDS)
		void makePictures(place, {
			count,
			request: {
				prompt: joinPromptParts([stripMentions(prompt, references.names), fields]),
				ratio,
				resolution,
				refAssetUrls: references.sent,
				shotId: shot.id,
				projectId: DEFAULT_PROJECT_ID,
				model,
			},
			keep: (place, url, isFirst) => void (isFirst ? adoptFrame(place, url) : addVariants(place, [url])),
		})
	}
	return (
		<div className="space-y-3">
			{!route && !model && <RouteMissingNotice task={t('storyboard.textToImage')} />}
			<ReferencePicker shot={shot} cap={model?.maxRefImages ?? null} />
			{references.isBlocked && (
				<ReferenceCapNotice
					model={(model ?? route)?.modelId ?? ''}
					cap={model?.maxRefImages ?? 0}
					action={t('storyboard.imageFromReferences')}
					need={references.picked}
				/>
			)}
			<PoolImages images={references.left} />
			<div className="flex flex-wrap items-center gap-2">
				<span className="text-muted-foreground text-xs">{t('storyboard.aspectRatio')}</span>
				<Select
					label={t('storyboard.aspectRatioHint')}
					value={ratio}
					options={IMAGE_RATIOS.map((value) => ({ value, label: value }))}
					onChange={setRatio}
					className="w-20"
				/>
				<Choices label={t('storyboard.resolution')} values={RESOLUTIONS} value={resolution} onChange={setResolution} />
				<Choices label={t('storyboard.candidateCount')} values={CANDIDATE_COUNTS} value={count} onChange={setCount} />
			</div>
			<div className="flex flex-wrap items-start gap-2">
				<Button look="primary" busy={isRunning} disabled={!isRunning && !prompt.trim()} onClick={generate}>
					{!isRunning && <Sparkles />}
					{isRunning
						? t('storyboard.generating')
						: count > 1
							? t('storyboard.generateCandidates', { count })
							: t('storyboard.regenerateImage')}
				</Button>
				<UploadAssetButton
					accept="image/*"
					label={t('storyboard.uploadImage')}
					title={t('storyboard.uploadImagePreviewHint')}
					onUploaded={(url) => void addVariants(place, [url])}
				/>
			</div>
			{error && <ErrorLine boxed>{error}</ErrorLine>}
			<Candidates place={place} adopted={shot.frames[place]} ratio={ratio} />
		</div>
	)
}

/** Pictures of the screenplay that the model is not given. */
function PoolImages({ images }: { images: readonly ExtractedImage[] }) {
	const { t } = useLocale()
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

interface CandidatesProps {
	place: string
	adopted: string | undefined
	ratio: string
}

/** All that was made for the slot or brought to it; a click takes one. */
function Candidates({ place, adopted, ratio }: CandidatesProps) {
	const { t } = useLocale()
	const { variantsByKey } = useCanvasShotProduction().production
	const urls = variantsByKey[place] ?? []
	if (urls.length === 0) return null
	return (
		// biome-ignore lint/a11y/useSemanticElements: a fieldset can't be a grid
		<div role="group" aria-label={t('storyboard.candidateFrames')} className="grid grid-cols-4 gap-1.5">
			{urls.toReversed().map((url) => (
				<CandidateTile
					key={url}
					assetUrl={url}
					ratio={ratio}
					selected={url === adopted}
					onSelect={() => void adoptFrame(place, url)}
				/>
			))}
		</div>
	)
}

interface CandidateTileProps {
	assetUrl: string
	ratio: string
	selected: boolean
	onSelect(): void
}

function CandidateTile({ assetUrl, ratio, selected, onSelect }: CandidateTileProps) {
	const { t } = useLocale()
	return (
		<button
			type="button"
			aria-pressed={selected}
			onClick={onSelect}
			className={cn(
				'relative overflow-hidden rounded-md bg-muted',
				ratio === '9:16' ? 'aspect-9/16' : 'aspect-video',
				selected && 'ring-2 ring-primary',
			)}
		>
			<FrameImage url={assetUrl} width={90} alt={t('storyboard.candidateFrames')} />
			{selected && (
				<span className="absolute inset-x-0 bottom-0 bg-primary text-center text-[11px] text-primary-foreground">
					{t('storyboard.selectedBadge')}
				</span>
			)}
		</button>
	)
}
