import { Eye, EyeOff, Globe, KeyRound, Star, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../app/locale'
import { Button, confirm, Field, IconButton, SavedInput } from '../../ui'
import type { ProviderEntry } from '../catalog'
import { lacksAddress, lacksModels, worksWithoutKey } from './findProviders'
import { IconLabel } from './IconLabel'
import { ModelListEditor } from './ModelListEditor'
import { ProviderNotices } from './ProviderNotices'
import { changeProvider, removeProvider } from './providerList'
import { useVendorQuestions } from './useVendorQuestions'

/** Everything that can be set of one provider. */
export function ProviderEditor({ provider }: { provider: ProviderEntry }) {
	const { t } = useLocale()
	const { id, name, apiHost, anthropicApiHost, isDefault, isSystem } = provider
	const { asking, answer, test, pull } = useVendorQuestions(provider)
	const mustPull = lacksModels(provider)

	const remove = async () => {
		const title = t('provider.remove.confirm', { name })
		if (await confirm({ title, confirmLabel: t('provider.delete'), danger: true })) removeProvider(id)
	}

	return (
		<div className="grid gap-3 border-border border-t bg-background/60 px-3.5 py-3.5">
			<Field label={<IconLabel icon={<Globe aria-hidden />}>{t('provider.apiBase.label')}</IconLabel>}>
				<SavedInput
					type="url"
					autoFocus={lacksAddress(provider)}
					placeholder={t('provider.apiHost.placeholder')}
					stored={apiHost}
					onSave={(typed) => changeProvider(id, () => ({ apiHost: typed.trim() }))}
				/>
			</Field>
			<KeyField provider={provider} onEnter={test} />
			{anthropicApiHost !== undefined && (
				<Field label={t('provider.anthropicBase.label')}>
					<SavedInput
						type="url"
						placeholder={t('provider.anthropicBase.placeholder')}
						stored={anthropicApiHost}
						onSave={(typed) => changeProvider(id, () => ({ anthropicApiHost: typed.trim() }))}
					/>
				</Field>
			)}
			<div className="flex flex-wrap items-center gap-2">
				<Button
					look={mustPull ? 'outline' : 'primary'}
					busy={asking === 'test'}
					disabled={asking === 'pull'}
					onClick={test}
				>
					{t(asking === 'test' ? 'provider.test.busy' : 'provider.test.button')}
				</Button>
				<Button
					look={mustPull ? 'primary' : 'outline'}
					data-tooltip={t('provider.pull.tooltip.hasKey')}
					busy={asking === 'pull'}
					disabled={asking === 'test'}
					onClick={pull}
				>
					{t(asking === 'pull' ? 'provider.pull.busy' : 'provider.pull.button')}
				</Button>
				<Button disabled={isDefault} onClick={() => changeProvider(id, () => ({ isDefault: true }))}>
					<Star aria-hidden /> {t(isDefault ? 'provider.default.label' : 'provider.default.setButton')}
				</Button>
				{!isSystem && (
					<Button
						look="quiet"
						onClick={remove}
						className="text-muted-foreground not-disabled:hover:text-destructive-ink"
					>
						<Trash2 aria-hidden /> {t('provider.delete')}
					</Button>
				)}
			</div>
			<ProviderNotices provider={provider} answer={answer} />
			<ModelListEditor provider={provider} />
		</div>
	)
}

/** Never shows the stored key; left empty, it changes nothing. */
function KeyField({ provider, onEnter }: { provider: ProviderEntry; onEnter(): void }) {
	const { t } = useLocale()
	const [isVisible, setVisible] = useState(false)
	const { id, hasKey } = provider
	const mustWait = lacksAddress(provider)

	const save = (typed: string) => {
		const apiKey = typed.trim()
		// Who gives a provider its first key wants to use it.
		if (apiKey) changeProvider(id, (newest) => (newest.hasKey ? { apiKey } : { apiKey, enabled: true }))
	}

	return (
		<Field
			label={
				<IconLabel icon={<KeyRound aria-hidden />}>
					{t('provider.apiKey.label')}
					{hasKey && <span className="font-normal text-muted-foreground">{t('provider.apiKey.keepUnchanged')}</span>}
				</IconLabel>
			}
		>
			<SavedInput
				type={isVisible ? 'text' : 'password'}
				autoComplete="new-password"
				autoFocus={!hasKey && !mustWait && !worksWithoutKey(provider)}
				// Not disabled: Tab goes here from the address, which is saved on the way.
				readOnly={mustWait}
				className={cn(mustWait && 'opacity-50')}
				placeholder={t(hasKey ? 'provider.apiKey.placeholder.saved' : 'provider.apiKey.placeholder.empty')}
				stored=""
				onSave={save}
				onEnter={onEnter}
				action={
					<IconButton
						size="sm"
						label={t(isVisible ? 'provider.key.toggle.hide' : 'provider.key.toggle.show')}
						onClick={() => setVisible(!isVisible)}
					>
						{isVisible ? <EyeOff /> : <Eye />}
					</IconButton>
				}
			/>
		</Field>
	)
}
