import { Star } from 'lucide-react'
import { type Dispatch, memo, type SetStateAction, useId } from 'react'
import { cn, type ProviderSessionView } from '#shared'
import { knownName, type TextKey, useLocale } from '../../core/locale'
import { SESSION_DOTS } from '../../core/sessionDots'
import type { ProviderField } from '../../frame/windows/openWindow'
import { Badge, Switch, Tooltip } from '../../ui'
import type { ProviderEntry } from '../catalog'
import { UnfoldButton } from '../window/UnfoldButton'
import { troubleOf, usesWebAccount, worksWithoutKey } from './findProviders'
import { KeyField } from './KeyField'
import { type EditorProps, ProviderEditor } from './ProviderEditor'
import { ProviderLogo } from './ProviderLogo'
import { changeProvider } from './providerList'
import { WebAccountEditor } from './WebAccountEditor'

interface ProviderCardProps {
	provider: ProviderEntry
	/** The first of the provider's web-site accounts. `undefined` if the provider has none, or takes a key. */
	account: ProviderSessionView | undefined
	isOpen: boolean
	/** What the user should correct, if the settings were opened for that. */
	calledField?: ProviderField
	setOpenIds: Dispatch<SetStateAction<ReadonlySet<string>>>
}

/**
 * One line, which opens to the provider's settings. Because of `memo`, opening one doesn't draw the hundreds of others
 * again.
 */
export const ProviderCard = memo(function ProviderCard(props: ProviderCardProps) {
	const { provider, account, isOpen, calledField, setOpenIds } = props
	const { t, locale } = useLocale()
	const nameId = useId()
	const { id, enabled, hasKey, isDefault, isSystem, pluginId } = provider
	const name = knownName(provider.name, locale)
	const toggle = () =>
		setOpenIds((ids) => new Set(ids.has(id) ? [...ids].filter((other) => other !== id) : [...ids, id]))
	const needsAccount = usesWebAccount(provider)
	const lacksSignIn = needsAccount ? !account : !hasKey && !worksWithoutKey(provider)
	const isSetUp = needsAccount ? account : hasKey || (enabled && worksWithoutKey(provider))
	const isUsable = isSetUp && !troubleOf(provider)
	const Editor = pluginId ? PluginVendorEditor : needsAccount ? WebAccountEditor : ProviderEditor

	return (
		<article
			data-entry-id={id}
			// Not `aria-labelledby`, because the browser doesn't know the elements of a card that is out of sight.
			aria-label={name}
			className={cn(!isOpen && '[contain-intrinsic-size:auto_57px] [content-visibility:auto]')}
		>
			<div className="relative flex items-center gap-3 px-3.5 py-2.5 transition-colors hover:bg-accent/50">
				<span className="relative">
					<ProviderLogo provider={provider} />
					<span
						aria-hidden
						className={cn(
							'absolute -top-0.5 -left-0.5 size-2 rounded-full ring-2 ring-card',
							account ? SESSION_DOTS[account.status] : isUsable ? 'bg-success' : 'bg-warning',
							!isSetUp && !enabled && 'hidden',
						)}
					/>
				</span>
				<div className="grid min-w-0 flex-1 gap-px">
					<div className="flex flex-wrap items-center gap-x-2 gap-y-0.5">
						<span id={nameId} className="min-w-0 break-words font-medium">
							{name}
						</span>
						{isDefault && (
							<Badge tone="primary">
								<Star aria-hidden className="size-3 fill-current" /> {t('provider.default.badge')}
							</Badge>
						)}
						{pluginId ? (
							<Badge>{t('provider.plugin.badge', { pluginId })}</Badge>
						) : (
							!isSystem && <Badge>{t('provider.custom.badge')}</Badge>
						)}
					</div>
					<Summary provider={provider} account={account} />
				</div>
				{!pluginId && (
					<Tooltip text={t(enabled ? 'provider.toggle.enabled' : 'provider.toggle.disabled')}>
						<span className="relative z-10 flex">
							<Switch
								label={name}
								checked={enabled}
								onChange={() => {
									changeProvider(id, (newest) => ({ enabled: !newest.enabled }))
									// The provider doesn't work yet without a key or an account, so the card opens and asks for it.
									if (!enabled && lacksSignIn && !isOpen) toggle()
								}}
							/>
						</span>
					</Tooltip>
				)}
				<UnfoldButton isOpen={isOpen} nameId={nameId} onToggle={toggle} />
			</div>
			{isOpen && <Editor provider={provider} calledField={calledField} />}
		</article>
	)
})

/** Only the key of a plugin's vendor is set here. Everything else is in the plugin's own settings. */
const PluginVendorEditor = ({ provider, calledField }: EditorProps) => (
	<div className="border-t bg-background/60 px-3.5 py-3.5">
		<KeyField provider={provider} isCalled={calledField === 'key'} />
	</div>
)

/** Whether its models can be used, and if not, why. */
function Summary({ provider, account }: Pick<ProviderCardProps, 'provider' | 'account'>) {
	const { t } = useLocale()
	const { enabled, hasKey, models } = provider
	const isSetUp = hasKey || worksWithoutKey(provider)
	const trouble = troubleOf(provider)
	const parts = [
		t(account ? `provider.session.status.${account.status}` : trouble ? 'provider.trouble' : setUpText(provider)),
		hasKey && !enabled && t('provider.off'),
		isSetUp && enabled && t('provider.models', { count: models.length }),
	]
	return (
		<span className={cn('text-xs', trouble || (hasKey && !enabled) ? 'text-warning-ink' : 'text-muted-foreground')}>
			{parts.filter(Boolean).join(' · ')}
		</span>
	)
}

/** The text that says whether the provider is set up. */
function setUpText(provider: ProviderEntry): TextKey {
	if (usesWebAccount(provider)) return 'provider.session.none'
	if (provider.hasKey) return 'storage.status.configured'
	return worksWithoutKey(provider) ? 'provider.keyless' : 'storage.status.notConfigured'
}
