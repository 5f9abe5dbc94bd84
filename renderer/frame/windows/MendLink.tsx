import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { LinkButton } from '../../ui'
import { wayToMend } from './wayToMend'

/** A link after the reason why something wasn't made. It opens the settings if the problem can be solved there. */
export function MendLink({ why, className }: { why: unknown; className?: string }) {
	const { t } = useLocale()
	const mend = wayToMend(why)
	if (!mend) return null
	return (
		<LinkButton
			// Otherwise pressing the link would drag the node that contains it.
			onPointerDown={(event) => event.stopPropagation()}
			onClick={(event) => {
				event.stopPropagation()
				mend()
			}}
			className={cn('ml-1.5 whitespace-nowrap', className)}
		>
			{t('node.overlay.openSettings.button')}
		</LinkButton>
	)
}
