import { useLocale } from '../core/locale'
import { Button, ErrorLine } from '../ui'

/** Something could not be read. */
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
