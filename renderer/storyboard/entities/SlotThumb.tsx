/*
 * Draws one picture as a button that selects it, marks it if it is the chosen one, and lays
 * controls for zooming and removing over it. What selecting and removing do is up to the parent;
 * the only state here is whether the remove button has been clicked once.
 */
import { Check, X } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge } from '../../ui'
import { FrameImage } from '../FrameImage'
import { ZoomButton } from './CoverFrame'

interface SlotThumbProps {
	assetUrl: string
	/** The name of the entity that the picture shows. */
	name: string
	/**
	 * Decides the ring, the badge and the pressed state that is announced.
	 */
	isCover: boolean
	coverLabel: string
	title: string
	onClick(): void
	/**
	 * If it is left out, there is no remove button.
	 */
	onDelete?(): void
}

/** A slot's picture. Removing it takes two clicks, because the remove button lies on the button that selects it. */
export function SlotThumb({ assetUrl, name, isCover, coverLabel, title, onClick, onDelete }: SlotThumbProps) {
	const { t } = useLocale()
	// The first click on the remove button sets this and the second one calls `onDelete`. Moving
	// the pointer off the button or taking the focus away resets it, so that a click made later
	// starts over.
	const [isArmed, setArmed] = useState(false)
	// The controls are siblings of the large button, so clicking them doesn't select the picture.
	// The badge lets clicks through.
	return (
		<div className="group/cover relative aspect-square">
			<button
				type="button"
				data-tooltip={title}
				aria-pressed={isCover}
				onClick={onClick}
				className={cn('absolute inset-0 overflow-hidden rounded-md bg-muted', isCover && 'ring-2 ring-primary')}
			>
				<FrameImage url={assetUrl} width={160} alt={title} />
			</button>
			{isCover && (
				<Badge
					tone="primary"
					className="pointer-events-none absolute bottom-1 left-1 bg-primary text-primary-foreground"
				>
					<Check className="size-3!" />
					{coverLabel}
				</Badge>
			)}
			<ZoomButton url={assetUrl} name={name} />
			{onDelete && (
				<button
					type="button"
					aria-label={t(isArmed ? 'slotThumb.confirmRemove' : 'slotThumb.remove')}
					data-tooltip={t(isArmed ? 'slotThumb.clickConfirm' : 'slotThumb.remove')}
					onClick={() => (isArmed ? onDelete() : setArmed(true))}
					onPointerLeave={() => setArmed(false)}
					onBlur={() => setArmed(false)}
					className={cn(
						'absolute top-1 left-1 flex h-6 min-w-6 items-center justify-center rounded-sm px-1 text-white text-xs opacity-0 focus-visible:opacity-100 group-hover/cover:opacity-100',
						isArmed ? 'bg-destructive text-destructive-foreground' : 'bg-black/55 hover:bg-black/75',
					)}
				>
					{isArmed ? `${t('common.confirm')}?` : <X />}
				</button>
			)}
		</div>
	)
}
