import { useLocale } from '../core/locale'
import { Button, ErrorLine } from '../ui'

/** Says why something could not be read, and offers to try again. */
export function LoadError({ message, onRetry }: { message: string; onRetry(): void }) {
	const { t } = useLocale()
	return (
		<ErrorLine
			boxed
			action={
				<Button size="sm" onClick={onRetry}>
					{t('canvas.node.body.error.retry')}
				</Button>
			}
		>
			{message}
		</ErrorLine>
	)
}
