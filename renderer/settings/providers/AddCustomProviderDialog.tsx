/*
 * Lets the user add a provider that isn't in the catalog. The typed texts stay in the dialog until
 * submission, when `adding` trims them, builds a `ProviderEntry`, checks it and saves it. Each
 * failed check throws a translated message, which `useAction` hands back as `adding.error` for
 * display above the buttons.
 */
import { Check } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { OpenSecretNote } from '../../frame/OpenSecretNote'
import { Button, Dialog, DialogContent, DialogFooter, DialogTitle, ErrorLine, Field, Input, Select } from '../../ui'
import { customPresetOf, customProviderTypes, type ProviderEntry } from '../catalog'
import { worksWithoutKey } from './findProviders'
import { customTile } from './mergeProviders'
import { saveProvider } from './providerList'
import { readAddress } from './readAddress'

interface AddCustomProviderDialogProps {
	/**
	 * Compared exactly, so ids that differ only in case count as different.
	 */
	existingIds: ReadonlySet<string>
	onClose(): void
	onAdded(id: string): void
}

const TEXT_FIELDS = {
	id: { label: 'provider.addCustom.id.label', placeholder: 'provider.addCustom.id.placeholder' },
	name: { label: 'provider.addCustom.name.label', placeholder: 'provider.addCustom.name.placeholder' },
	apiHost: { label: 'provider.addCustom.apiHost.label', placeholder: 'provider.apiHost.placeholder' },
	apiKey: { label: 'provider.addCustom.apiKey.label', placeholder: 'provider.apiKey.placeholder.empty' },
} as const

export function AddCustomProviderDialog({ existingIds, onClose, onAdded }: AddCustomProviderDialogProps) {
	const { t, locale } = useLocale()
	// Kept as typed; trimming and reading the address wait until submission, so the text doesn't
	// change under the cursor.
	const [typed, setTyped] = useState({ id: '', name: '', apiHost: '', apiKey: '' })
	const [type, setType] = useState<string>('openai')

	const adding = useAction(async () => {
		const [id, name, apiKey] = [typed.id, typed.name, typed.apiKey].map((text) => text.trim())
		const apiHost = readAddress(typed.apiHost)
		// Built before the checks because `worksWithoutKey` needs a whole entry. The `!` marks
		// only hold once the check for id and name below has passed. The key is left out here and
		// goes to `saveProvider` separately.
		const provider: ProviderEntry = {
			id: id!,
			name: name!,
			type,
			apiKey: '',
			apiHost,
			models: customPresetOf(type)?.models ?? [],
			enabled: true,
			isSystem: false,
			...customTile(name!),
			hasKey: false,
			isDefault: false,
		}
		if (!id || !name) throw new Error(t('provider.addCustom.error.idAndNameRequired'))
		// A single colon is allowed: "a:b" passes, "a::b" doesn't.
		if (id.includes('::')) throw new Error(t('provider.addCustom.error.idWithColons'))
		if (existingIds.has(id)) throw new Error(t('provider.addCustom.error.idExists', { id }))
		if (!apiHost) throw new Error(t('provider.addCustom.error.apiHostRequired'))
		// Comes last because whether a key is needed depends on the finished entry, including its
		// type and address.
		if (!apiKey && !worksWithoutKey(provider)) throw new Error(t('provider.addCustom.error.apiKeyRequired'))
		// The dialog closes only after the save has succeeded. If it fails, the callbacks don't
		// run and the typed texts remain for another try.
		await saveProvider(provider, { apiKey })
		onAdded(id)
		onClose()
	})
	/** Also fills in the address of the chosen vendor type, unless the user has typed one. */
	const changeType = (next: string) => {
		setType(next)
		// `type` is still the previous type in this render, although `setType` has been called. An
		// address equal to that type's preset was filled in, not typed, and may be replaced. Any
		// other text is kept.
		const isTyped = typed.apiHost !== '' && typed.apiHost !== customPresetOf(type)?.apiHost
		// A type without a preset address empties the field, so the old vendor's address doesn't
		// stay behind.
		if (!isTyped) setTyped({ ...typed, apiHost: customPresetOf(next)?.apiHost ?? '' })
	}
	const submit = (event: FormEvent) => {
		// Keeps the browser from submitting the form itself, which would reload the page.
		event.preventDefault()
		adding.run()
	}

	// The name serves as key into both `TEXT_FIELDS` and `typed`, so the two must have the same
	// keys.
	const textField = (name: keyof typeof TEXT_FIELDS, inputType = 'text') => (
		<Field label={t(TEXT_FIELDS[name].label)}>
			<Input
				type={inputType}
				autoComplete={inputType === 'password' ? 'new-password' : 'off'}
				placeholder={t(TEXT_FIELDS[name].placeholder)}
				value={typed[name]}
				onChange={(event) => setTyped({ ...typed, [name]: event.target.value })}
			/>
		</Field>
	)

	// Always open while mounted: closing calls `onClose`, and the parent has to stop rendering the
	// dialog.
	return (
		<Dialog open onOpenChange={(isOpen) => isOpen || onClose()}>
			<DialogContent aria-describedby={undefined}>
				<DialogTitle>{t('provider.addCustom.title')}</DialogTitle>
				<form onSubmit={submit} className="grid gap-3">
					{textField('id')}
					{textField('name')}
					<Field label={t('provider.addCustom.type.label')}>
						<Select
							label={t('provider.addCustom.type.label')}
							value={type}
							options={customProviderTypes(locale)}
							onChange={changeType}
						/>
					</Field>
					{textField('apiHost')}
					{textField('apiKey', 'password')}
					<OpenSecretNote />
					{adding.error && <ErrorLine>{adding.error}</ErrorLine>}
					<DialogFooter>
						<Button onClick={onClose}>{t('provider.addCustom.cancel')}</Button>
						<Button type="submit" look="primary" busy={adding.isRunning}>
							<Check aria-hidden /> {t('provider.addCustom.submit')}
						</Button>
					</DialogFooter>
				</form>
			</DialogContent>
		</Dialog>
	)
}
