import { Plus } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'

interface ConnectRefButtonProps {
	imageCount: number
	/** How many pictures an order can contain. */
	cap: number
	/** The user is picking references by clicking nodes on the canvas. */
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
		// The tooltip also says why the button is disabled.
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
