import { cn } from '#shared'
import { translateReason, useLocale } from '../core/locale'

/** A text of the app or of an agent. Lines that are messages of the app are shown in the user's language. */
export function ReasonText({ className, children }: { className?: string; children: string }) {
	const { locale } = useLocale()
	const lines = children.split('\n').map((line) => translateReason(line, locale))
	return <span className={cn('wrap-anywhere select-text whitespace-pre-wrap', className)}>{lines.join('\n')}</span>
}
