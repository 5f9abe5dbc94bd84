import { LoaderCircle } from 'lucide-react'
import { cn } from '#shared'

/** Give it a label where nothing beside it says what is going on. */
export function Spinner({ label, className }: { label?: string; className?: string }) {
	const circle = <LoaderCircle aria-hidden className={cn('animate-spin', className)} />
	if (!label) return circle
	return (
		<span role="status" aria-label={label} className="inline-flex">
			{circle}
		</span>
	)
}
