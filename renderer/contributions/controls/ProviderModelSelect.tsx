/*
 * Offers two linked lists, the providers and the models of the chosen provider, and reports each
 * choice as a pair of both. The providers come from `useRunners` and are narrowed to enabled ones
 * that have a model for the wanted `modality`. The pair isn't stored here: the parent passes it
 * back as `value`, which decides what the second list holds. Picking a provider empties the model,
 * so a model is never reported with a provider picked after it.
 */
import { useEffect } from 'react'
import { type AiTask, capabilitiesOf, modelsFor, type ProviderModel } from '#shared'
import { modelRecordOf } from '#vendors'
import { useLocale } from '../../core/locale'
import { followRunners, type KnownProvider, useRunners } from '../../core/runners'
import { ErrorLine, Select } from '../../ui'

export interface ChosenModel {
	providerId: string
	/**
	 * Empty between the choice of a provider and that of a model, so receivers must expect an
	 * incomplete pair.
	 */
	model: string
}

interface ProviderModelSelectProps {
	/** The accessible name. */
	label: string
	value: Partial<ChosenModel> | undefined
	onChange(chosen: ChosenModel): void
	/** What the offered models can make, such as `image` or `music`. Without it, all enabled models are offered. */
	modality?: string
	disabled?: boolean
}

const TASKS: Record<string, AiTask> = {
	image: 'text-to-image',
	video: 'text-to-video',
	audio: 'text-to-speech',
	music: 'text-to-music',
	text: 'text',
}

function offeredBy(provider: KnownProvider, modality: string): ProviderModel[] {
	const [capability] = capabilitiesOf([modality])
	// Without the own-key test, a modality such as "constructor" would yield an inherited function
	// as its task.
	const task = Object.hasOwn(TASKS, modality) ? TASKS[modality] : undefined
	if (task && capability) return modelsFor(provider, task, capability)
	// Reached without a modality or with one that has no task here. A provider without tasks then
	// offers nothing, whatever models it lists.
	return provider.tasks.length > 0 ? provider.models.filter(({ enabled }) => enabled) : []
}

/** Lets the user choose a provider and one of its models. */
export function ProviderModelSelect({ label, value, onChange, modality = '', disabled }: ProviderModelSelectProps) {
	const { t } = useLocale()
	const { providerId = '', model = '' } = value ?? {}
	const { providers, error } = useRunners()
	useEffect(() => followRunners(), [])
	// Empty while `providers` isn't there yet. The models are narrowed before the last filter, so
	// a provider whose models all drop out disappears too.
	const offered = (providers ?? [])
		.filter(({ enabled }) => enabled)
		.map((provider) => ({ ...provider, models: offeredBy(provider, modality) }))
		.filter(({ models }) => models.length > 0)
	// If the chosen provider isn't offered, `models` is empty and the second list is disabled,
	// though it still shows the chosen model.
	const { type, models = [] } = offered.find(({ id }) => id === providerId) ?? {}
	return (
		<div className="grid min-w-0 gap-1.5">
			<Select
				label={label}
				value={providerId}
				disabled={disabled}
				options={withChosen(
					providerId,
					t('plugin.host.picker.provider.placeholder'),
					offered.map(({ id, name }) => ({ value: id, label: name || id })),
				)}
				onChange={(chosen) => onChange({ providerId: chosen, model: '' })}
			/>
			<Select
				label={t('plugin.host.picker.model.placeholder')}
				value={model}
				disabled={disabled || models.length === 0}
				options={withChosen(
					model,
					t('plugin.host.picker.model.placeholder'),
					models.map(({ modelId, name }) => ({
						value: modelId,
						label: name || (modelRecordOf(type, modelId)?.name ?? modelId),
					})),
				)}
				onChange={(chosen) => onChange({ providerId, model: chosen })}
			/>
			{error && <ErrorLine className="text-xs">{error}</ErrorLine>}
		</div>
	)
}

/** Keeps the chosen value among the options even if it isn't offered now, such as when its plugin is off. */
const withChosen = (chosen: string, nothing: string, options: { value: string; label: string }[]) => [
	{ value: '', label: nothing },
	...options,
	...(chosen && !options.some(({ value }) => value === chosen) ? [{ value: chosen, label: chosen }] : []),
]
