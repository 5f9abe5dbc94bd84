import { ChevronDown } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'

interface UnfoldButtonProps {
	isOpen: boolean
	/** Of what names the line. */
	nameId: string
	onToggle(): void
}

/**
 * Opens and closes a line of a list. Its ::after makes the whole line do so, which has to be `relative`; other controls
 * there need `relative z-10` to stay in reach.
 */
export function UnfoldButton({ isOpen, nameId, onToggle }: UnfoldButtonProps) {
	const { t } = useLocale()
	return (
		<button
			type="button"
			data-name-button
			aria-label={t(isOpen ? 'common.collapse' : 'common.expand')}
			aria-describedby={nameId}
			aria-expanded={isOpen}
			onClick={onToggle}
			className="flex text-muted-foreground outline-none after:absolute after:inset-0 focus-visible:after:rounded-md focus-visible:after:outline-2 focus-visible:after:outline-focus focus-visible:after:-outline-offset-2"
		>
			<ChevronDown aria-hidden className={cn('transition-transform', isOpen && 'rotate-180')} />
		</button>
	)
}
