import { Eye, EyeOff, KeyRound, X } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { ownRecordOf } from '#vendors'
import { useLocale } from '../../core/locale'
import { OpenSecretNote } from '../../frame/OpenSecretNote'
import { openInBrowser } from '../../frame/openInBrowser'
import { Field, IconButton, LinkButton, SavedInput } from '../../ui'
import type { ProviderEntry } from '../catalog'
import { lacksAddress, worksWithoutKey } from './findProviders'
import { IconLabel } from './IconLabel'
import { changeProvider, savePluginKey } from './providerList'

interface KeyFieldProps {
	provider: ProviderEntry
	/** The settings were opened for the user to correct the key. */
	isCalled?: boolean
	onSave?(): void
	onEnter?(): void
}

/** Never shows the stored key; left empty, it changes nothing. */
export function KeyField({ provider, isCalled, onSave, onEnter }: KeyFieldProps) {
	const { t } = useLocale()
	const [isVisible, setVisible] = useState(false)
	const { id, type, apiHost, hasKey, pluginId, keyLabel } = provider
	const mustWait = lacksAddress(provider)
	// Only a provider with a vendor's own address gets a link to that vendor's key page. With another address it may be a
	// relay, which speaks the vendor's API but doesn't take the vendor's keys.
	const keyPage = apiHost ? ownRecordOf({ type, baseURL: apiHost })?.keyPage : undefined

	const save = (typed: string) => {
		const apiKey = typed.trim()
		if (!apiKey) return
		onSave?.()
		if (pluginId) savePluginKey(provider, apiKey)
		// The first key also enables the provider, because the user wants to use it.
		else changeProvider(id, (newest) => (newest.hasKey ? { apiKey } : { apiKey, enabled: true }))
	}

	return (
		<div className="grid gap-1.5">
			<Field
				label={
					<IconLabel icon={<KeyRound aria-hidden />}>
						{keyLabel || t('provider.apiKey.label')}
						{hasKey && <span className="font-normal text-muted-foreground">{t('provider.apiKey.keepUnchanged')}</span>}
					</IconLabel>
				}
			>
				<SavedInput
					type={isVisible ? 'text' : 'password'}
					autoComplete="new-password"
					autoFocus={isCalled || (!hasKey && !mustWait && !worksWithoutKey(provider))}
					// `readOnly` instead of `disabled`, so that Tab leads here from the address field. That field stores the
					// address when it loses the focus, and then a key can be typed here.
					readOnly={mustWait}
					className={cn(mustWait && 'opacity-50')}
					placeholder={t(hasKey ? 'provider.apiKey.placeholder.saved' : 'provider.apiKey.placeholder.empty')}
					stored=""
					onSave={save}
					onEnter={onEnter}
					action={
						<>
							<IconButton
								size="sm"
								label={t(isVisible ? 'provider.key.toggle.hide' : 'provider.key.toggle.show')}
								onClick={() => setVisible(!isVisible)}
							>
								{isVisible ? <EyeOff /> : <Eye />}
							</IconButton>
							{pluginId && hasKey && (
								<IconButton
									size="sm"
									label={t('provider.apiKey.clear.tooltip')}
									onClick={() => savePluginKey(provider, '')}
								>
									<X />
								</IconButton>
							)}
						</>
					}
				/>
			</Field>
			{keyPage && (
				<LinkButton onClick={() => openInBrowser(keyPage)} className="justify-self-start text-xs">
					{t('provider.key.page', { host: new URL(keyPage).host })}
				</LinkButton>
			)}
			<OpenSecretNote />
		</div>
	)
}
