/*
 * Draws one stored model with its facts, its capability chips and its limits, and saves each edit
 * at once. Edits go through `change`, which finds the model by id in the list that `changeModels`
 * passes in and replaces just that entry. The limit fields save what `readLimit` returns, so an
 * emptied field stores `undefined` and the limit is no longer set by the user.
 */
import { Trash2 } from 'lucide-react'
import { memo } from 'react'
import type { ModelCapability } from '#shared'
import { modelRecordOf } from '#vendors'
import { useLocale } from '../../core/locale'
import { IconButton, SavedInput } from '../../ui'
import { formatContextWindow, lookupModelMetadata, type ModelEntry } from '../catalog'
import { CapabilityChips } from './CapabilityChips'
import { LimitFields, readLimit } from './LimitFields'
import { changeModels } from './providerList'

interface ModelRowProps {
	providerId: string
	model: ModelEntry
}

/**
 * `memo` compares the props by identity. It pays off because `change` hands back the other models
 * as the same objects, so that editing one row need not draw the rest again.
 */
export const ModelRow = memo(function ModelRow({ providerId, model }: ModelRowProps) {
	const { t } = useLocale()
	// `edit` gets the entry from the current list instead of the `model` prop, so it must build on
	// its argument to keep changes made since this row was drawn.
	const change = (edit: (model: ModelEntry) => ModelEntry) =>
		changeModels(providerId, (models) => models.map((other) => (other.id === model.id ? edit(other) : other)))
	const remove = () => changeModels(providerId, (models) => models.filter(({ id }) => id !== model.id))

	// Only used as the placeholder of the image limit and never stored. If the record is absent or
	// the number is 0, the field shows its general placeholder.
	const references = modelRecordOf(providerId, model.id)?.offer?.references.images
	/** The limits that apply unless the user enters others. */
	const known = { maxRefImages: references ? String(references) : undefined, maxOutputTokens: undefined }

	return (
		<div className="grid gap-1.5 rounded-md border bg-card py-1.5 pr-1.5 pl-2.5">
			<div className="flex items-center gap-2">
				<div className="flex min-w-0 flex-1 flex-wrap items-baseline gap-x-2.5">
					<span className="min-w-0 select-text break-words font-mono text-xs">{model.id}</span>
					<ModelFacts providerId={providerId} modelId={model.id} />
				</div>
				<IconButton size="sm" label={t('provider.removeModel.tooltip')} aria-description={model.id} onClick={remove}>
					<Trash2 />
				</IconButton>
			</div>
			<div className="flex flex-wrap items-center gap-x-4 gap-y-1.5">
				<CapabilityChips
					caps={model.caps ?? []}
					onToggle={(cap) => change((newest) => ({ ...newest, caps: toggleCapability(newest.caps ?? [], cap) }))}
				/>
				<LimitFields>
					{(limit, field) => (
						<SavedInput
							{...field}
							placeholder={known[limit] ?? field.placeholder}
							stored={String(model[limit] ?? '')}
							read={(typed) => String(readLimit(limit, typed) ?? '')}
							onSave={(typed) => change((newest) => ({ ...newest, [limit]: readLimit(limit, typed) }))}
						/>
					)}
				</LimitFields>
			</div>
		</div>
	)
})

/** A model keeps at least one capability. */
function toggleCapability(caps: ModelCapability[], cap: ModelCapability): ModelCapability[] {
	// Removing the last capability returns the same array, so the chip stays pressed. From two
	// capabilities, a click on one leaves the other.
	if (!caps.includes(cap)) return [...caps, cap]
	return caps.length > 1 ? caps.filter((other) => other !== cap) : caps
}

function ModelFacts({ providerId, modelId }: { providerId: string; modelId: string }) {
	const { t } = useLocale()
	const facts = lookupModelMetadata(providerId, modelId)
	if (!facts) return null
	// The numbers are compared with `undefined` because 0 is a valid price. The price appears only
	// if both halves are known: 3 and 15 give `$3/$15 /1M`. Parts that don't apply become falsy
	// and are filtered out before joining.
	const { contextWindow, inputPrice, outputPrice, reasoning, toolCall, attachment } = facts
	const shown = [
		contextWindow !== undefined && t('provider.model.context', { size: formatContextWindow(contextWindow) }),
		inputPrice !== undefined && outputPrice !== undefined && `$${inputPrice}/$${outputPrice} /1M`,
		reasoning && t('provider.model.cap.reasoning'),
		toolCall && t('provider.model.cap.tool'),
		attachment && t('provider.model.cap.vision'),
	]
	return <span className="text-muted-foreground text-xs">{shown.filter(Boolean).join(' · ')}</span>
}
