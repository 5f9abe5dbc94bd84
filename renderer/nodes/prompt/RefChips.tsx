import { ImageOff, Link2, X } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { cn, isPendingAsset } from '#shared'
import { useLocale } from '../../core/locale'
import { thumbnailUrl } from '../../core/thumbnailUrl'
import type { NamedReference, NamedRefs } from '../references/upstreamAssets'
import { ASSET_KIND_LOOKS } from './assetKindLooks'

const CHIP_SIZE_PX = 56

interface RefChipsRowProps {
	references: NamedRefs
	/** The URLs of the pictures that the user gave the node without a wire. */
	manualUrls: readonly string[]
	/** The URLs of all files that the next order will contain. */
	sentUrls: readonly string[]
	/** How many pictures an order can contain. */
	cap: number
	/** Whether films and sounds are shown besides pictures. */
	showsAll: boolean
	onChangeManual(urls: string[]): void
	/** Deletes the wires that bring this file into the node. */
	onUnwire(url: string): void
	onMention(name: string): void
}

/** The references of the node's next generation. A click on one mentions it in the prompt. */
export function RefChipsRow(props: RefChipsRowProps) {
	const { references, manualUrls, sentUrls, cap, showsAll, onChangeManual, onMention } = props
	const { images, videos, audios } = references
	const chips = showsAll ? [...images, ...videos, ...audios] : images
	if (chips.length === 0) return null
	return (
		<div className="flex gap-2 overflow-x-auto">
			{chips.map((reference, index) => (
				<RefChip
					key={reference.name}
					reference={reference}
					sentUrls={sentUrls}
					isOverCapacity={reference.kind === 'image' && index >= cap}
					onMention={() => onMention(reference.name)}
					onUnwire={() => props.onUnwire(reference.assetUrl)}
					onRemove={
						manualUrls.includes(reference.assetUrl)
							? () => onChangeManual(manualUrls.filter((url) => url !== reference.assetUrl))
							: undefined
					}
				/>
			))}
		</div>
	)
}

interface RefChipProps {
	reference: NamedReference
	sentUrls: readonly string[]
	/** The picture isn't sent, because an order can't contain so many. */
	isOverCapacity: boolean
	onMention(): void
	onUnwire(): void
	/** Only set for a picture that the user gave the node without a wire. `onUnwire` removes the others. */
	onRemove?: () => void
}

/** Removes a reference when Delete or Backspace is pressed on it. */
function removeByKey(event: KeyboardEvent, remove: () => void): void {
	if (event.key !== 'Delete' && event.key !== 'Backspace') return
	event.preventDefault()
	// Moves the focus to another button. Otherwise it would be lost, and the next press would delete the node.
	event.currentTarget.closest('.prompt-bar')?.querySelector<HTMLElement>('button:enabled')?.focus()
	remove()
}

function RefChip({
	reference: { assetUrl, kind, name, library },
	sentUrls,
	isOverCapacity,
	onMention,
	onUnwire,
	onRemove,
}: RefChipProps) {
	const { t } = useLocale()
	const { Icon, ink, tint } = ASSET_KIND_LOOKS[kind]
	const [lostUrl, setLostUrl] = useState<string>()
	const isLost = lostUrl === assetUrl
	const isPicture = kind === 'image' && !isPendingAsset(assetUrl) && !isLost
	return (
		<div className={cn('group/chip relative h-14 shrink-0', library ? 'w-24' : 'w-14')}>
			<button
				type="button"
				aria-label={name}
				data-tooltip={`${name} · ${isOverCapacity ? t('refChip.overLimit') : t('refChip.insert', { name })}`}
				aria-keyshortcuts="Delete"
				onClick={onMention}
				onKeyDown={(event) => removeByKey(event, onRemove ?? onUnwire)}
				className={cn(
					'grid size-full grid-rows-1 place-items-center overflow-hidden rounded-lg border focus-visible:-outline-offset-2',
					onRemove && 'border-foreground/40',
					!isPicture && [ink, tint],
					isOverCapacity && 'opacity-40',
				)}
			>
				{isPicture ? (
					<img
						src={thumbnailUrl(assetUrl, CHIP_SIZE_PX)}
						alt=""
						draggable={false}
						onError={() => setLostUrl(assetUrl)}
						className="size-full object-cover"
					/>
				) : isLost ? (
					<ImageOff className="size-5" />
				) : (
					<Icon className="size-5" />
				)}
			</button>
			<span className="pointer-events-none absolute bottom-1 left-1 rounded-xs bg-black/60 px-1 font-semibold text-white text-xs">
				{/\d+$/.exec(name)?.[0] ?? name}
			</span>
			{library && (
				<span className="pointer-events-none absolute right-1 bottom-1 rounded-xs bg-black/60 px-1 text-white text-xs">
					{t('refChip.ofLibrary', {
						count: library.filter((url) => sentUrls.includes(url)).length,
						total: library.length,
					})}
				</span>
			)}
			{onRemove ? (
				<button
					type="button"
					aria-label={t('refChip.remove')}
					data-tooltip={t('refChip.remove')}
					onClick={onRemove}
					className="absolute top-1 right-1 rounded-full bg-black/60 p-0.5 text-white opacity-0 hover:bg-black/80 focus-visible:opacity-100 group-hover/chip:opacity-100 [&>svg]:size-3"
				>
					<X />
				</button>
			) : (
				<Link2
					role="img"
					aria-label={t('refChip.wired')}
					data-tooltip={t('refChip.wired')}
					className="absolute top-1 right-1 size-4! rounded-full bg-black/60 p-0.5 text-white"
				/>
			)}
		</div>
	)
}
