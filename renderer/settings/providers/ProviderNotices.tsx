import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '#shared'
import { translateReason, useLocale } from '../../app/locale'
import { Button } from '../../ui'
import type { ProviderEntry } from '../catalog'
import { lacksAddress, lacksModels } from './findProviders'
import { changeProvider } from './providerList'
import type { VendorAnswer } from './useVendorQuestions'

const TONES = {
	ok: { icon: CircleCheck, className: 'text-success-ink' },
	warn: { icon: TriangleAlert, className: 'text-warning-ink' },
	error: { icon: CircleAlert, className: 'text-destructive-ink' },
	note: { icon: Info, className: 'text-muted-foreground' },
}

interface NoticeProps {
	tone: keyof typeof TONES
	action?: ReactNode
	children: ReactNode
}

function Notice({ tone, action, children }: NoticeProps) {
	const { icon: Icon, className } = TONES[tone]
	return (
		<div className={cn('flex select-text items-start gap-2', className)}>
			<Icon aria-hidden className="mt-px" />
			<span className="min-w-0 break-words">{children}</span>
			{action}
		</div>
	)
}

interface ProviderNoticesProps {
	provider: ProviderEntry
	/** What the vendor said last. */
	answer: VendorAnswer | undefined
}

/** The vendor's last answer, and what still keeps the provider's models from the canvas. */
export function ProviderNotices({ provider, answer }: ProviderNoticesProps) {
	const { t, locale } = useLocale()
	const { id, enabled, hasKey } = provider
	return (
		<div role="status" className="grid gap-2 empty:hidden">
			{answer && <Notice tone={answer.tone}>{translateReason(answer.message, locale)}</Notice>}
			{lacksAddress(provider) && <Notice tone="note">{t('provider.address.needed')}</Notice>}
			{hasKey && !enabled && (
				<Notice
					tone="warn"
					action={
						<Button size="sm" onClick={() => changeProvider(id, () => ({ enabled: true }))} className="-my-1">
							{t('provider.off.switchOn')}
						</Button>
					}
				>
					{t('provider.off.notice')}
				</Notice>
			)}
			{lacksModels(provider) && <Notice tone="warn">{t('provider.noModels.notice')}</Notice>}
		</div>
	)
}
