/*
 * Lays out the dialog for one shot: a header with its neighbours, a preview above the strip of
 * slots, and a column with the description, the tabs and the cast. The modal holds the picked
 * slot, the open tab, the picture in full view and the description's draft, and its parts get
 * these as props. Changes to pictures, films and the saved description leave through the callbacks
 * in the props. The host gives the modal the shot's id as its key, so that another shot starts
 * with fresh state.
 */
import { ChevronLeft, ChevronRight, Maximize2, User } from 'lucide-react'
import { useState } from 'react'
import { cn, peopleIn, type ShotRecord } from '#shared'
import { useLocale } from '../../core/locale'
import { SaveIcon } from '../../nodes/assets/SaveButton'
import {
	Badge,
	Button,
	Dialog,
	DialogContent,
	DialogTitle,
	FullView,
	IconButton,
	Tab,
	TabList,
	TabPanel,
	Tabs,
} from '../../ui'
import { FrameImage } from '../FrameImage'
import type { FrameSlot } from '../frameSlots'
import { UploadAssetButton } from '../generation/UploadAssetButton'
import type { ModelCandidate } from '../generation/useModelCandidates'
import { shapeOf } from '../ratio'
import { useFilmTerms } from '../useFilmTerms'
import { wordsOfShot } from '../wordsOfShot'
import { ShotDescription } from './ShotDescription'
import { ShotJobHistory } from './ShotJobHistory'
import { ShotParameters } from './ShotParameters'
import { onPictureClass } from './ShotTile'
import { SlotStrip } from './SlotStrip'
import { SlotVariants } from './SlotVariants'
import { useDescriptionDraft } from './useDescriptionDraft'

interface ShotDetailModalProps {
	shot: ShotRecord
	allShots: readonly ShotRecord[]
	/**
	 * Read on the first rendering only, as the start value of the state. Without it the dialog
	 * starts at the first slot.
	 */
	initialSlot?: number
	slots: readonly FrameSlot[]
	/**
	 * Candidate pictures by the `index` of their slot. A slot without an entry counts as having
	 * none.
	 */
	variantsBySlot: Readonly<Record<number, readonly string[]>>
	hasVideo: boolean
	ratio: string
	placeOf(slot: number): string
	onClose(): void
	onPickShot(shotId: string): void
	onAddImage(): void
	onAdoptFrame(slot: number, url: string): void
	onRemoveVariant(slot: number, url: string): void
	onReorderSlot(from: number, to: number): void
	onUploadVideo(url: string): void
	onPatchPrompt(description: string): void
	/** `description` is the text in the editor, even if it isn't saved yet. */
	onRegenerate(slot: number, description: string, model: ModelCandidate | undefined): void
}

type DetailTab = 'variants' | 'history' | 'settings'
/**
 * Matches an episode at the start of a shot's code, in upper or lower case. "ep2-5-1" gives "ep2",
 * which the header shows as "EP2".
 */
const EPISODE_PREFIX = /^EP\d+/i

/** One shot in full: its pictures with their candidates, what was made for it, and how it is filmed. */
export function ShotDetailModal(props: ShotDetailModalProps) {
	const { shot, slots, ratio, onClose, onPatchPrompt } = props
	const { t } = useLocale()
	const [picked, setPicked] = useState(props.initialSlot ?? 0)
	const [tab, setTab] = useState<DetailTab>('variants')
	// The address of the picture in full view, or undefined while that view is closed. Both the
	// preview and the list of variants set it.
	const [viewed, setViewed] = useState<string>()
	// The draft is held here and not in the editor, because regenerating and the check for words
	// below need the unsaved text too.
	const draft = useDescriptionDraft(shot)
	// A picked slot can disappear, and then the first one is shown. `slots` must therefore hold at
	// least one slot, which the `!` takes for granted.
	const slot = slots[picked] ?? slots[0]!
	// The current picture comes first, and the set drops it where the candidates name it again. A
	// current "b" with candidates "a" and "b" gives "b", "a". An empty slot has null as its
	// picture, which the filter removes, so the count on the tab covers real pictures only.
	const variants = [...new Set([slot.fileId, ...(props.variantsBySlot[slot.index] ?? [])])].filter(
		(url) => url !== null,
	)
	// Tells whether the shot yields any words for a picture of this slot, with the draft in place
	// of the stored description. It is worked out on each rendering, so the button to regenerate
	// follows the typing.
	const isWorded =
		wordsOfShot({ ...shot, desc: draft.text }, 'image', { slot: slot.index, vendorType: undefined }) !== ''
	return (
		<Dialog open onOpenChange={onClose}>
			<DialogContent
				aria-describedby={undefined}
				className="h-[92vh] max-h-[92vh] w-[min(1152px,94vw)] max-w-none overflow-hidden text-sm sm:max-w-none"
			>
				<DetailHeader {...props} />
				<div className="grid min-h-0 flex-1 grid-cols-1 gap-5 overflow-y-auto md:grid-cols-[minmax(0,1fr)_340px] md:overflow-hidden">
					<div className="flex min-h-0 flex-col gap-3">
						<Preview {...props} slot={slot} onView={setViewed} />
						<SlotStrip
							slots={slots}
							current={slot.index}
							ratio={ratio}
							onPick={setPicked}
							onMove={props.onReorderSlot}
							onAdd={props.onAddImage}
						/>
						<p className="text-muted-foreground text-xs">{t('storyboard.slotsHint')}</p>
						<UploadAssetButton
							accept="video/*"
							label={t(props.hasVideo ? 'storyboard.replaceFinalVideo' : 'storyboard.uploadFinalVideo')}
							title={t('storyboard.uploadFinalVideoHint')}
							onUploaded={props.onUploadVideo}
						/>
					</div>
					<div className="flex min-h-0 flex-col gap-4 md:-ml-1 md:overflow-y-auto md:px-1">
						<ShotDescription shot={shot} draft={draft} onSave={onPatchPrompt} />
						<Tabs value={tab} onChange={setTab} className="space-y-3">
							<TabList>
								<Tab value="variants">
									{t('storyboard.variants')} · {variants.length}
								</Tab>
								<Tab value="history">{t('storyboard.history')}</Tab>
								<Tab value="settings">{t('storyboard.parameters')}</Tab>
							</TabList>
							<TabPanel value="variants">
								<SlotVariants
									slot={slot}
									place={props.placeOf(slot.index)}
									variants={variants}
									ratio={ratio}
									canRegenerate={isWorded}
									onRegenerate={(model) => props.onRegenerate(slot.index, draft.text, model)}
									onAdopt={(url) => props.onAdoptFrame(slot.index, url)}
									onRemove={(url) => props.onRemoveVariant(slot.index, url)}
									onView={setViewed}
								/>
							</TabPanel>
							<TabPanel value="history">
								<ShotJobHistory shotId={shot.id} />
							</TabPanel>
							<TabPanel value="settings">
								<ShotParameters shot={shot} />
							</TabPanel>
						</Tabs>
						<CastAndProps shot={shot} />
					</div>
				</div>
				{viewed && (
					<FullView
						label={t('storyboard.original')}
						onClose={() => setViewed(undefined)}
						tools={<SaveIcon url={viewed} name={`${shot.code} ${slot.label}`} />}
					>
						<img src={viewed} alt={t('storyboard.original')} />
					</FullView>
				)}
			</DialogContent>
		</Dialog>
	)
}

function DetailHeader({ shot, allShots, onPickShot }: ShotDetailModalProps) {
	const { t } = useLocale()
	const { cameraOf } = useFilmTerms()
	const { id, code, scene, name, place, desc } = shot
	// The host takes `shot` from the same list, so the index is found. At either end of the list
	// the neighbour is undefined, which disables its button.
	const index = allShots.findIndex((other) => other.id === id)
	// A name of mere white space counts as no name. The place then becomes the title, and the line
	// below shows the description without repeating the place.
	const title = name?.trim()
	// A code without an episode at its start falls back to the shot's scene.
	const episode = EPISODE_PREFIX.exec(code)?.[0].toUpperCase() ?? scene
	return (
		<header className="flex items-start gap-3 pr-9">
			<NeighbourButton shot={allShots[index - 1]} scene={scene} isNext={false} onPick={onPickShot} />
			<div className="min-w-0 flex-1 space-y-1">
				<div className="flex flex-wrap items-center gap-2">
					<DialogTitle className="max-w-full truncate pr-0 text-base">{title || place}</DialogTitle>
					<span className="text-muted-foreground text-xs">{t('shotDetail.heading', { episode })}</span>
					<Badge>{code}</Badge>
					{cameraOf(shot.parsed).map((fact) => (
						<Badge key={fact}>{fact}</Badge>
					))}
				</div>
				<p className="line-clamp-2 text-muted-foreground text-xs">{title ? `${place} · ${desc}` : desc}</p>
			</div>
			<NeighbourButton shot={allShots[index + 1]} scene={scene} isNext onPick={onPickShot} />
		</header>
	)
}

interface NeighbourButtonProps {
	shot: ShotRecord | undefined
	/**
	 * The scene of the shown shot. A neighbour from another scene is named with its scene, because numbers start anew.
	 */
	scene: string
	/**
	 * Chooses the label and the side of the arrow: after the code for the next shot, before it for
	 * the previous one.
	 */
	isNext: boolean
	onPick(shotId: string): void
}

/**
 * Shortens the neighbour's code to what tells it apart. For "EP1-3-12" the button shows "12"
 * within the same scene and "3-12" from another one. Without a neighbour the optional chain ends
 * in undefined, and a dash is shown.
 */
function NeighbourButton({ shot, scene, isNext, onPick }: NeighbourButtonProps) {
	const { t } = useLocale()
	return (
		<Button
			aria-label={t(isNext ? 'shotDetail.next' : 'shotDetail.previous')}
			disabled={!shot}
			onClick={() => shot && onPick(shot.id)}
			className="tabular-nums"
		>
			{!isNext && <ChevronLeft aria-hidden />}
			{shot?.code
				.split('-')
				.slice(shot.scene === scene ? -1 : -2)
				.join('-') ?? '—'}
			{isNext && <ChevronRight aria-hidden />}
		</Button>
	)
}

/**
 * Takes all props of the modal, since the modal spreads its own into the preview, and adds the
 * slot to show.
 */
interface PreviewProps extends ShotDetailModalProps {
	slot: FrameSlot
	onView(url: string): void
}

/**
 * The width asked of `FrameImage` for the preview. It doesn't set the size on the screen, which
 * follows the room in the dialog. The full view loads the picture's own address instead.
 */
const PREVIEW_WIDTH = 800

/** The picture of a slot, as large as there is room. */
function Preview({ shot, slot: { fileId, label }, ratio, hasVideo, onView }: PreviewProps) {
	const { t } = useLocale()
	// The frame takes the full width unless its height would then exceed the room. With a shape of
	// 2 in a box of 900 by 300 pixels, the width is the smaller of 900 and 2 × 300, so the frame
	// measures 600 by 300. The units `cqw` and `cqh` refer to the outer box because of its
	// `container-type:size`; without that they would measure something else.
	return (
		<div className="grid min-h-60 flex-1 place-items-center overflow-hidden rounded-lg bg-muted/60 [container-type:size]">
			<div
				style={{ width: `min(100cqw, ${100 * shapeOf(ratio)}cqh)`, aspectRatio: shapeOf(ratio) }}
				className="relative overflow-hidden rounded-lg bg-muted"
			>
				{fileId && <FrameImage key={fileId} url={fileId} width={PREVIEW_WIDTH} />}
				<span className={cn('absolute top-2 left-2', onPictureClass)}>
					{label || t('storyboard.image')}
					{!fileId && t('storyboard.suffixNotGenerated')}
				</span>
				<span className={cn('absolute right-2 bottom-2', onPictureClass)}>
					{shot.runtime} · {ratio}
					{hasVideo && t('storyboard.suffixVideoGenerated')}
				</span>
				{fileId && (
					<IconButton
						label={t('storyboard.viewLargeOriginal')}
						onClick={() => onView(fileId)}
						className="absolute top-2 right-2 bg-black/55 text-white not-disabled:hover:bg-black/80 not-disabled:hover:text-white"
					>
						<Maximize2 />
					</IconButton>
				)}
			</div>
		</div>
	)
}

function CastAndProps({ shot }: { shot: ShotRecord }) {
	const { t } = useLocale()
	const cast = peopleIn(shot.chars)
	// Names serve as React keys below, so a prop that is listed twice must appear once.
	const props = [...new Set(shot.props)]
	// Without people and props the whole section goes, heading included.
	if (cast.length + props.length === 0) return null
	return (
		<section className="space-y-1.5">
			<h4 className="font-medium">{t('storyboard.referencesHeading')}</h4>
			<ul className="space-y-1">
				{cast.map((name) => (
					<li key={name} className="flex items-center gap-2">
						<User aria-hidden className="text-muted-foreground" />
						<span className="min-w-0 flex-1 truncate">{name}</span>
						<span className="text-muted-foreground text-xs">{t('storyboard.characters')}</span>
					</li>
				))}
				{props.map((name) => (
					<li key={name} className="flex items-center gap-2">
						<span aria-hidden className="w-4 text-center text-muted-foreground">
							◆
						</span>
						<span className="min-w-0 flex-1 truncate">{name}</span>
						<span className="text-muted-foreground text-xs">{t('storyboard.props')}</span>
					</li>
				))}
			</ul>
		</section>
	)
}
