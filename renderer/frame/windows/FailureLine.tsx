import { translateReason, useLocale } from '../../core/locale'
import { ErrorLine, type ErrorLineProps, LinkButton } from '../../ui'
import { wayToMend } from './wayToMend'

interface FailureLineProps extends Omit<ErrorLineProps, 'action' | 'children'> {
	/** As it came. */
	children: string
	/** The words around it, where it has some. */
	text?: string
}

/** Why something wasn't made, with the way to where the settings mend that. */
export function FailureLine({ children: why, text, ...line }: FailureLineProps) {
	const { t, locale } = useLocale()
	const mend = wayToMend(why)
	return (
		<ErrorLine {...line}>
			{text ?? translateReason(why, locale)}
			{mend && (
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
			)}
		</ErrorLine>
	)
}
