/*
 * A panel that orders new pictures for one slot of an entity, takes uploads for it and shows the
 * pictures it has. The chosen slot key steers everything: the prompt it starts with, the run whose
 * progress and error are shown, and the pictures listed below. Prompt, count and slot are local
 * state, while the pictures and covers are read from the `entity` prop. Edits go through the
 * functions for stored entities and slot pictures and are seen here once a new `entity` comes in.
 */
import { Sparkles, X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { TASK_BY_JOB_TYPE } from '#shared'
import { useLocale } from '../../core/locale'
import { FailureLine } from '../../frame/windows/FailureLine'
import { parseModelKey } from '../../nodes/models'
import { ModelPicker } from '../../nodes/prompt/ModelPicker'
import { Button, IconButton, keepFocus, Select, TextArea } from '../../ui'
import { Choices } from '../Choices'
import { styleOfPicture } from '../castReferences'
import { CANDIDATE_COUNTS } from '../generation/prompts'
import { UploadAssetButton } from '../generation/UploadAssetButton'
import { useOpenProject } from '../openProject'
import { placeKey, usePictureRun } from '../placedPictures'
import { useStoryMaterial } from '../storyMaterial'
import { defaultSlotPrompt, type EntitySlot, isSheetSlot } from './entitySlots'
import type { ProjectEntity } from './projectEntities'
import { SlotThumb } from './SlotThumb'
import { addSlotPicture, orderSlotPictures, removeSlotPicture, useSlotLabel, useSlotModel } from './slotPictures'
import { editEntity } from './storedEntities'

interface SlotDetailModalProps {
	entity: ProjectEntity
	/**
	 * Must not be empty, because the first slot is the fallback for a key that isn't found.
	 */
	slots: EntitySlot[]
	/**
	 * Only sets the slot that the panel starts with. To open another one from outside, the parent
	 * has to remount the panel with a new `key`.
	 */
	initialSlotKey: string
	onClose(): void
}

/** Makes pictures for a slot, and shows those that it has. */
export function SlotDetailModal({ entity, slots, initialSlotKey, onClose }: SlotDetailModalProps) {
	const { t } = useLocale()
	const labelOf = useSlotLabel()
	const [slotKey, setSlotKey] = useState(initialSlotKey)
	const slot = slots.find(({ key }) => key === slotKey) ?? slots[0]!
	// Worked out once, when the panel mounts. Later changes to the entity therefore don't
	// overwrite what the user has typed.
	const [prompt, setPrompt] = useState(() => defaultSlotPrompt(slot, entity))
	const [count, setCount] = useState(1)
	const { model, choose } = useSlotModel()
	// The reference pictures of the style help to decide the task for which the picker offers
	// models, so they are looked up for the chosen model.
	const { refAssetUrls } = styleOfPicture(useStoryMaterial(), model)
	// The run is found by entity and slot together. Switching to another slot shows that slot's
	// progress and error, while a run for the former one goes on.
	const { isRunning, error } = usePictureRun(placeKey({ entityId: entity.id, slot: slotKey }))
	const isSheet = isSheetSlot(slotKey)
	const projectId = useOpenProject()
	const panel = useRef<HTMLDivElement>(null)
	// Brings the panel to the top of its scroller once, on opening. `offsetTop` counts from the
	// nearest positioned ancestor, so a positioned element put between the panel and the scroller
	// would throw this off.
	useEffect(() => {
		const scroller = panel.current?.closest('[data-scroller]')
		// `scrollIntoView` would move the canvas as well.
		if (panel.current && scroller) scroller.scrollTop = panel.current.offsetTop
	}, [])

	// Changes the slot and its prompt together. Edits to the former prompt are lost, as otherwise
	// a text meant for one slot could be sent for another. The key is found because the options
	// are made from `slots`.
	const pickSlot = (key: string) => {
		setSlotKey(key)
		setPrompt(defaultSlotPrompt(slots.find((other) => other.key === key)!, entity))
	}
	// A blank prompt disables the button only while nothing is running. During a run, `busy` marks
	// it instead.
	return (
		<div ref={panel} className="space-y-3 rounded-lg border p-3">
			<div className="flex items-center gap-2">
				<h4 className="flex-1 font-semibold">
					{t(slotKey === initialSlotKey ? 'slotPanel.generateTitle' : 'slotPanel.manageTitle')}
				</h4>
				<Select
					label={t('slotPanel.target')}
					value={slotKey}
					options={slots.map((other) => ({ value: other.key, label: labelOf(other) }))}
					onChange={pickSlot}
					className="w-44"
				/>
				<IconButton size="sm" label={t('common.close')} onClick={onClose}>
					<X />
				</IconButton>
			</div>
			<div className="space-y-1">
				<TextArea
					aria-label={t('slotPanel.prompt')}
					placeholder={t('slotGallery.slotPlaceholder')}
					value={prompt}
					onChange={({ target }) => setPrompt(target.value)}
					className={isSheet ? 'max-h-40 min-h-32' : 'max-h-32 min-h-16'}
				/>
				<p className="text-muted-foreground text-xs">{t(isSheet ? 'slotPanel.sheetHint' : 'slotPanel.hint')}</p>
			</div>
			<div className="flex flex-wrap items-center gap-2">
				<ModelPicker
					capability="Image"
					task={TASK_BY_JOB_TYPE.image_gen({ refAssetUrls })}
					value={model ?? {}}
					onChange={(key) => choose(parseModelKey(key))}
				/>
				<Choices label={t('slotPanel.count')} values={CANDIDATE_COUNTS} value={count} onChange={setCount} />
				<UploadAssetButton
					accept="image/*"
					label={t('storyboard.uploadImage')}
					onUploaded={(url) => addSlotPicture(entity.id, slotKey, url, projectId)}
					className="ml-auto"
				/>
				<Button
					look="primary"
					busy={isRunning}
					disabled={!isRunning && !prompt.trim()}
					onMouseDown={keepFocus}
					onClick={() => orderSlotPictures({ entity, slot, prompt, count, model })}
				>
					{!isRunning && <Sparkles />}
					{isRunning ? t('slotGallery.generating') : t('slotPanel.generate', { count })}
				</Button>
			</div>
			{error && (
				<FailureLine boxed isAnnounced>
					{error}
				</FailureLine>
			)}
			<SlotPictures entity={entity} slotKey={slotKey} count={count} />
		</div>
	)
}

/** The pictures of a slot. The last `count` of them are shown above the earlier ones, which can be deleted. */
function SlotPictures({ entity, slotKey, count }: { entity: ProjectEntity; slotKey: string; count: number }) {
	const { t } = useLocale()
	const images = entity.slots[slotKey] ?? []
	// `count` has to be at least 1. With five pictures and a count of 2, the first three are
	// earlier ones and the last two are the preview. With no more pictures than `count`, nothing
	// is left for the history. A count of 0 would turn this around, since `slice(-0)` returns the
	// whole list.
	const earlier = images.slice(0, -count)
	// Sets the picture that stands for this slot, and keeps the choices made for other slots. The
	// entity's own `cover` is a separate field and stays as it is.
	const display = (url: string) =>
		editEntity(entity.id, ({ slotCovers }) => ({ slotCovers: { ...slotCovers, [slotKey]: url } }))
	// Draws either group. Without `onDelete` the thumbs get no remove button, which is how the
	// preview is kept from deletion. The URL is the key, so a slot should not list the same one
	// twice.
	const draw = (urls: string[], onDelete?: (url: string) => void) => (
		<div className="grid grid-cols-[repeat(auto-fill,minmax(112px,1fr))] gap-2">
			{urls.map((url) => {
				const isCover = entity.slotCovers[slotKey] === url
				return (
					<SlotThumb
						key={url}
						assetUrl={url}
						name={entity.name}
						isCover={isCover}
						coverLabel={t('slotPanel.thisSlot')}
						title={t(isCover ? 'slotPanel.isDisplayed' : 'slotPanel.display')}
						onClick={() => display(url)}
						onDelete={onDelete && (() => onDelete(url))}
					/>
				)
			})}
		</div>
	)
	// The split follows the count chosen above, not the size of the last order. Raising the count
	// from 1 to 2 moves a picture from the history to the preview.
	return (
		<>
			{images.length > 0 && (
				<section className="space-y-1.5">
					<h5 className="text-muted-foreground text-xs">{t('slotPanel.preview')}</h5>
					{draw(images.slice(-count))}
				</section>
			)}
			{earlier.length > 0 && (
				<section className="space-y-1.5">
					<h5 className="text-muted-foreground text-xs">{t('slotPanel.history', { k: earlier.length })}</h5>
					{draw(earlier, (url) => removeSlotPicture(entity.id, slotKey, url))}
				</section>
			)}
		</>
	)
}
