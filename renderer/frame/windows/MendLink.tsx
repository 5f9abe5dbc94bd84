import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { LinkButton } from '../../ui'
import { wayToMend } from './wayToMend'

/** Behind the reason why something wasn't made: to where the settings mend that, if they can. */
export function MendLink({ why, className }: { why: unknown; className?: string }) {
	const { t } = useLocale()
	const mend = wayToMend(why)
	if (!mend) return null
	return (
		<LinkButton
			// In a node, it would drag that.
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
