import { useLocale } from '../../core/locale'
import { LinkButton } from '../../ui'
import { wayToMend } from './wayToMend'

/** Behind the reason why something wasn't made: to where the settings mend that, if they can. */
export function MendLink({ why }: { why: unknown }) {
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
			className="ml-1.5 whitespace-nowrap"
		>
			{t('node.overlay.openSettings.button')}
		</LinkButton>
	)
}
