import { cn } from '#shared'
import { translateReason, useLocale } from '../core/locale'

/** What the app or an agent says, in the person's language where the words are the app's own. Each line may be a reason. */
export function ReasonText({ className, children }: { className?: string; children: string }) {
	const { locale } = useLocale()
	const lines = children.split('\n').map((line) => translateReason(line, locale))
	return <span className={cn('wrap-anywhere select-text whitespace-pre-wrap', className)}>{lines.join('\n')}</span>
}
