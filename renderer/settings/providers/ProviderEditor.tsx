/*
 * Lays out everything that can be set for one provider: its addresses, key, default mark and
 * models, with buttons to test it, pull its models and delete it. Fields save through
 * `changeProvider`, while testing and pulling come from `useVendorQuestions`, whose `answer` is
 * shown by `ProviderNotices`. A new address or key calls `forget` before it is stored, so an
 * answer got with the old values doesn't linger beside the new ones.
 */
import { Globe, Star, Trash2 } from 'lucide-react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import type { ProviderField } from '../../frame/windows/openWindow'
import { Button, confirm, Field, SavedInput } from '../../ui'
import { ProviderCatalog, type ProviderEntry } from '../catalog'
import { lacksAddress, lacksModels } from './findProviders'
import { IconLabel } from './IconLabel'
import { KeyField } from './KeyField'
import { ModelListEditor } from './ModelListEditor'
import { ProviderNotices } from './ProviderNotices'
import { changeProvider, type ProviderPatch, removeProvider } from './providerList'
import { readAddress } from './readAddress'
import { useVendorQuestions } from './useVendorQuestions'

/**
 * `ProviderCard` picks one of several editors and hands each the same props, so a new required
 * property here has to be passed there too.
 */
export interface EditorProps {
	provider: ProviderEntry
	/** What the user should correct, if the settings were opened for that. */
	calledField?: ProviderField
}

/** The settings of one provider. */
export function ProviderEditor({ provider, calledField }: EditorProps) {
	const { t } = useLocale()
	const { id, name, apiHost, anthropicApiHost, isDefault, isSystem } = provider
	// One `asking` value covers both questions. The button of the running one shows as busy and
	// the other is disabled, so the two can't be started side by side from here.
	const { asking, answer, test, pull, forget } = useVendorQuestions(provider)
	// Without the models it needs, the provider's next step is pulling, so the pull button takes
	// the primary look from the test button.
	const mustPull = lacksModels(provider)
	// The argument holds just the address that was edited, so the patch doesn't mention the other
	// one.
	const setAddress = (address: Pick<ProviderPatch, 'apiHost' | 'anthropicApiHost'>) => {
		forget()
		changeProvider(id, () => address)
	}

	const remove = async () => {
		// Only `total` is read from the reply, so a limit of one entry is enough.
		const underWay = { providerId: id, status: 'active', limit: 1 } as const
		// A failed count is taken as 0. The question then appears without the line about lost
		// jobs, and the provider can still be removed.
		const count = await ipcClient.jobs.summarize.invoke(underWay).then(
			({ total }) => total,
			() => 0,
		)
		const title = t('provider.remove.confirm', { name })
		const message = count > 0 ? t('provider.remove.losesJobs', { count }) : undefined
		// Nothing is removed until the user confirms. Both the count and the dialog are awaited,
		// so `removeProvider` runs well after the click.
		if (await confirm({ title, message, confirmLabel: t('provider.delete'), danger: true })) removeProvider(id)
	}

	return (
		<div className="grid gap-3 border-border border-t bg-background/60 px-3.5 py-3.5">
			<Field label={<IconLabel icon={<Globe aria-hidden />}>{t('provider.apiBase.label')}</IconLabel>}>
				<SavedInput
					type="url"
					autoFocus={lacksAddress(provider)}
					placeholder={t('provider.apiHost.placeholder')}
					stored={apiHost}
					// An emptied field gets the address from the catalog again, if the provider is listed there.
					read={(typed) => readAddress(typed) || (ProviderCatalog.find((row) => row.id === id)?.apiHost ?? '')}
					onSave={(apiHost) => setAddress({ apiHost })}
				/>
			</Field>
			<KeyField provider={provider} isCalled={calledField === 'key'} onSave={forget} onEnter={test} />
			{anthropicApiHost !== undefined && (
				<Field label={t('provider.anthropicBase.label')}>
					<SavedInput
						type="url"
						placeholder={t('provider.anthropicBase.placeholder')}
						stored={anthropicApiHost}
						read={readAddress}
						onSave={(anthropicApiHost) => setAddress({ anthropicApiHost })}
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
			<ModelListEditor provider={provider} isCalled={calledField === 'models'} />
		</div>
	)
}
