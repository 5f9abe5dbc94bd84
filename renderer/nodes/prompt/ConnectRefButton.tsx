import { Plus } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'

interface ConnectRefButtonProps {
	imageCount: number
	/** How many pictures the model takes. */
	cap: number
	/** The next node clicked on the canvas becomes a reference. */
	isPending: boolean
	onToggle(): void
}

export function ConnectRefButton({ imageCount, cap, isPending, onToggle }: ConnectRefButtonProps) {
	const { t } = useLocale()
	const isFull = cap > 0 && imageCount >= cap
	const tooltip = () => {
		if (isPending) return t('refChip.clickToWire')
		if (cap === 0) return t('refChip.unsupported')
		return isFull ? t('refChip.limitReached', { max: cap }) : t('refChip.clickToAdd')
	}
	const count = cap > 0 && imageCount > 0 ? ` ${imageCount}/${cap}` : ''
	return (
		// The tooltip belongs to an element around the button, because a disabled button gets no pointer events.
		<span data-tooltip={tooltip()}>
			<Button
				aria-pressed={isPending}
				disabled={!isPending && (cap === 0 || isFull)}
				onClick={onToggle}
				className="rounded-full border-transparent bg-secondary aria-pressed:bg-primary/15 aria-pressed:text-primary-ink"
			>
				<Plus />
				{isPending ? t('refChip.connecting') : t('refChip.label') + count}
			</Button>
		</span>
	)
}
