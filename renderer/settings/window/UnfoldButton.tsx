import { ChevronDown } from 'lucide-react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'

interface UnfoldButtonProps {
	isOpen: boolean
	/** The id of the element that holds the line's name. */
	nameId: string
	onToggle(): void
}

/**
 * Opens and closes a line of a list. The button's `::after` covers the whole line, so a click on the line does that
 * too. The line has to be `relative`, and its other controls `relative z-10`.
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
