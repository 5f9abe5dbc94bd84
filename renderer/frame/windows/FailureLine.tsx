import type { ReactNode } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { ErrorLine, type ErrorLineProps } from '../../ui'
import { MendLink } from './MendLink'

export interface FailureLineProps extends Omit<ErrorLineProps, 'action' | 'children'> {
	/** The error's own message. It is translated here. */
	children: string
	/** A whole sentence that contains the translated reason. It is shown in place of the reason alone. */
	text?: string
	/** A button that solves the problem. It takes the place of the link to the settings. */
	way?: ReactNode
}

/** Says why something wasn't made, with a link to the settings if the problem can be solved there. */
export function FailureLine({ children: why, text, way, ...line }: FailureLineProps) {
	const { locale } = useLocale()
	return (
		<ErrorLine {...line}>
			{text ?? translateReason(why, locale)}
			{way ?? <MendLink why={why} />}
		</ErrorLine>
	)
}
