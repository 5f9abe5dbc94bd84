/*
 * Stacks the messages about one provider in a single status region, which is hidden while it has
 * none. The vendor's answer comes from the parent, and the other notices are worked out from the
 * provider at each drawing. A stored obstacle gives way to an answer that is itself a warning, so
 * the user doesn't get two warnings about one question.
 */
import { useEffect, useRef } from 'react'
import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import type { ProviderEntry } from '../catalog'
import { Notice } from '../window/Notice'
import { lacksAddress, lacksModels, troubleOf } from './findProviders'
import { changeProvider } from './providerList'
import type { VendorAnswer } from './useVendorQuestions'

interface ProviderNoticesProps {
	provider: ProviderEntry
	/** What the vendor said last. */
	answer: VendorAnswer | undefined
}

/** The vendor's last answer, and what still keeps the provider's models from the canvas. */
export function ProviderNotices({ provider, answer }: ProviderNoticesProps) {
	const { t } = useLocale()
	const { id, enabled, hasKey } = provider
	const trouble = troubleOf(provider)
	const place = useRef<HTMLDivElement>(null)
	useEffect(() => {
		// Nothing moves if the region is already in view. A new answer object scrolls again even
		// if its text is the same.
		if (trouble ?? answer) place.current?.scrollIntoView({ block: 'nearest' })
	}, [trouble, answer])
	return (
		<div ref={place} role="status" className="grid scroll-my-3 gap-2 empty:hidden">
			{answer && <Notice tone={answer.tone}>{answer.message}</Notice>}
			{trouble && answer?.tone !== 'warn' && <Notice tone="warn">{trouble}</Notice>}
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
