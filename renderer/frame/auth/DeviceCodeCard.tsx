import { ExternalLink } from 'lucide-react'
import type { PendingSignIn } from '#shared'
import { useLocale } from '../../core/locale'
import { Button, Card } from '../../ui'
import { minutesLeft } from './authState'

export interface DeviceCodeCardProps {
	waiting: PendingSignIn
	onReopen(): void
	onCancel(): void
}

/** Shown while the user signs in in the browser: the code to compare there, and how long it is still valid. */
export function DeviceCodeCard({ waiting, onReopen, onCancel }: DeviceCodeCardProps) {
	const { t } = useLocale()
	return (
		<Card className="grid gap-2 p-4">
			<div className="flex items-baseline justify-between gap-3">
				<span className="font-medium text-base">{t('account.waiting.title')}</span>
				<span className="select-text font-mono font-semibold text-lg tracking-[0.08em]">{waiting.shortCode}</span>
			</div>
			{/* An alert, because users of screen readers have to compare the code too. */}
			<p role="alert" className="text-base text-muted-foreground">
				{t('account.waiting.compare', { code: waiting.shortCode })}
			</p>
			<p className="text-muted-foreground text-xs tabular-nums">
				{t('account.waiting.expires', { minutes: minutesLeft(waiting) })}
			</p>
			<div className="mt-2 flex gap-2">
				<Button onClick={onReopen}>
					<ExternalLink />
					{t('account.waiting.reopen')}
				</Button>
				<Button onClick={onCancel}>{t('account.waiting.cancel')}</Button>
			</div>
		</Card>
	)
}
