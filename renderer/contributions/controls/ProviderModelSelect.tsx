import { errorText, type ModelCapability } from '#shared'
import { queryOf, useAnswer } from '../../core/answers'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { ErrorLine, Select } from '../../ui'

export interface ChosenModel {
	providerId: string
	model: string
}

interface ProviderModelSelectProps {
	/** The accessible name. */
	label: string
	value: Partial<ChosenModel> | undefined
	onChange(chosen: ChosenModel): void
	/** `image`, `video`, `audio` or `text`: only models that make such. */
	modality?: string
	disabled?: boolean
}

const CAPABILITIES: Record<string, ModelCapability> = { image: 'Image', video: 'Video', audio: 'Audio', text: 'Text' }

/** A provider, and one of its models. */
export function ProviderModelSelect({ label, value, onChange, modality = '', disabled }: ProviderModelSelectProps) {
	const { t } = useLocale()
	const { providerId = '', model = '' } = value ?? {}
	const { data: providers = [] } = useAnswer(queryOf(ipcClient.providers.list))
	const listed = useAnswer({ ...queryOf(ipcClient.providers.listModels, providerId), enabled: providerId !== '' })
	const capability = CAPABILITIES[modality]
	const models = (listed.data ?? []).filter(
		({ caps = [] }) => !capability || caps.length === 0 || caps.includes(capability),
	)
	const isEmpty = models.length === 0
	return (
		<div className="grid min-w-0 gap-1.5">
			<Select
				label={label}
				value={providerId}
				disabled={disabled}
				options={[
					{ value: '', label: t('plugin.host.picker.provider.placeholder') },
					...providers.map(({ id, name, hasKey }) => ({
						value: id,
						label: name || id,
						hint: hasKey ? undefined : t('plugin.host.picker.provider.noKey'),
					})),
				]}
				onChange={(chosen) => onChange({ providerId: chosen, model: '' })}
			/>
			<Select
				label={t('plugin.host.picker.model.placeholder')}
				value={model}
				disabled={disabled || !providerId || isEmpty}
				options={[
					{
						value: '',
						label: t(
							isEmpty && !listed.isFetching ? 'plugin.host.picker.model.empty' : 'plugin.host.picker.model.placeholder',
						),
					},
					...models.map(({ id, name }) => ({ value: id, label: name || id })),
					// It stays chosen where its provider can't be asked just now.
					...(model && !models.some(({ id }) => id === model) ? [{ value: model, label: model }] : []),
				]}
				onChange={(chosen) => onChange({ providerId, model: chosen })}
			/>
			{listed.error && <ErrorLine className="text-xs">{errorText(listed.error)}</ErrorLine>}
		</div>
	)
}
