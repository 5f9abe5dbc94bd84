import type { ReactNode } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { ErrorLine, type ErrorLineProps } from '../../ui'
import { MendLink } from './MendLink'

export interface FailureLineProps extends Omit<ErrorLineProps, 'action' | 'children'> {
	/** As it came. */
	children: string
	/** The words around it, where it has some. */
	text?: string
	/** What mends it, in the place of the settings. */
	way?: ReactNode
}

/** Why something wasn't made, with the way to where the settings mend that. */
export function FailureLine({ children: why, text, way, ...line }: FailureLineProps) {
	const { locale } = useLocale()
	return (
		<ErrorLine {...line}>
			{text ?? translateReason(why, locale)}
			{way ?? <MendLink why={why} />}
		</ErrorLine>
	)
}
