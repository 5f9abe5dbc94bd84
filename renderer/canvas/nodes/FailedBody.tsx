import { useLocale } from '../../core/locale'
import { Button } from '../../ui'

interface FailedBodyProps {
	onRetry(): void
	onRemove(): void
}

/** Shown in place of a node's body that throws. The node can still be moved, renamed, wired and removed. */
export function FailedBody({ onRetry, onRemove }: FailedBodyProps) {
	const { t } = useLocale()
	return (
		<div className="flex h-full flex-col items-center justify-center gap-2 rounded-md border border-dashed p-2 text-center text-xs">
			{t('canvas.node.body.error.fallback')}
			<div className="flex gap-1.5">
				<Button size="sm" onClick={onRetry}>
					{t('canvas.node.body.error.retry')}
				</Button>
				<Button size="sm" look="quiet" onClick={onRemove}>
					{t('canvas.node.body.error.remove')}
				</Button>
			</div>
		</div>
	)
}
