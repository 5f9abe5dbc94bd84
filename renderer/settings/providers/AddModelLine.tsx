/*
 * Draws the line that adds one model to a provider: a text field with suggestions and, once
 * something is typed, capability chips and limit fields. The typed id drives the rest, since it
 * sets the guessed capabilities and decides whether the button works. Nothing is stored until
 * `add` runs, from the button or the Enter key; it builds the entry with `newModel`, appends it
 * through `changeModels` and empties the line for the next id.
 */
import { Plus } from 'lucide-react'
import { useId, useMemo, useState } from 'react'
import type { ModelCapability } from '#shared'
import { guessModelCapabilities } from '#vendors'
import { useLocale } from '../../core/locale'
import { Button, Input } from '../../ui'
import { knownModelIds, type ModelEntry } from '../catalog'
import { CapabilityChips } from './CapabilityChips'
import { LimitFields, readLimit } from './LimitFields'
import { changeModels } from './providerList'
import { newModel } from './useVendorQuestions'

const NO_LIMITS = { maxOutputTokens: '', maxRefImages: '' }

interface AddModelLineProps {
	providerId: string
	models: ModelEntry[]
	/** The settings were opened for the user to add a model. */
	isCalled?: boolean
}

/** Adds a model by its id. What the model can do is guessed until the user chooses it. */
export function AddModelLine({ providerId, models, isCalled }: AddModelLineProps) {
	const { t } = useLocale()
	const [typedId, setTypedId] = useState('')
	const [chosenCaps, setChosenCaps] = useState<ModelCapability[]>()
	const [limits, setLimits] = useState(NO_LIMITS)
	const listId = `models-suggest-${useId()}`
	// `undefined` means that the user has chosen nothing, so the guess follows the typed id. An
	// empty array is a choice too: `??` keeps it, and `canAdd` then blocks adding.
	const caps = chosenCaps ?? guessModelCapabilities(typedId)
	const modelId = typedId.trim()
	const canAdd = modelId !== '' && caps.length > 0 && !models.some(({ id }) => id === modelId)

	const add = () => {
		// The Enter key calls this directly, so the button's `disabled` state alone wouldn't keep
		// out an empty or duplicate id.
		if (!canAdd) return
		const model = newModel({ id: modelId, caps })
		// `??` lets a typed 0 count. For reference images 0 is within the range and is kept, while
		// 0 output tokens is below the minimum of 1, so the value from `newModel` stays. A typed
		// 300000 output tokens becomes 200000.
		const maxOutputTokens = readLimit('maxOutputTokens', limits.maxOutputTokens) ?? model.maxOutputTokens
		const maxRefImages = readLimit('maxRefImages', limits.maxRefImages) ?? model.maxRefImages
		changeModels(providerId, (models) => [...models, { ...model, maxOutputTokens, maxRefImages }])
		setTypedId('')
		setChosenCaps(undefined)
		setLimits(NO_LIMITS)
	}

	return (
		<div className="grid gap-2">
			<div className="flex gap-2">
				<Input
					autoFocus={isCalled}
					list={listId}
					aria-label={t('provider.model.add.placeholder')}
					placeholder={t('provider.model.add.placeholder')}
					value={typedId}
					onChange={(event) => {
						setTypedId(event.target.value)
						// Emptying the field drops the chosen capabilities, so that the next id
						// starts from its own guess.
						if (event.target.value === '') setChosenCaps(undefined)
					}}
					onKeyDown={(event) => {
						// While an input method is composing text, Enter only confirms the
						// characters and must not add a half-typed id.
						if (event.key === 'Enter' && !event.nativeEvent.isComposing) add()
					}}
				/>
				<Suggestions listId={listId} providerId={providerId} models={models} />
				<Button disabled={!canAdd} onClick={add} className="h-8">
					<Plus aria-hidden /> {t('provider.model.add')}
				</Button>
			</div>
			{typedId !== '' && (
				<div className="flex flex-wrap items-center gap-x-4 gap-y-1.5">
					<CapabilityChips
						caps={caps}
						onToggle={(cap) =>
							setChosenCaps(caps.includes(cap) ? caps.filter((other) => other !== cap) : [...caps, cap])
						}
					/>
					<LimitFields>
						{(limit, field) => (
							<Input
								{...field}
								value={limits[limit]}
								onChange={(event) => setLimits({ ...limits, [limit]: event.target.value })}
							/>
						)}
					</LimitFields>
				</div>
			)}
		</div>
	)
}

function Suggestions({ listId, providerId, models }: AddModelLineProps & { listId: string }) {
	const ids = useMemo(() => {
		// Ids are compared without regard to case, so a model that the provider has as `Abc-1`
		// isn't suggested again as `abc-1`.
		const own = new Set(models.map(({ id }) => id.toLowerCase()))
		return knownModelIds(providerId).filter((id) => !own.has(id.toLowerCase()))
	}, [providerId, models])
	return (
		<datalist id={listId}>
			{ids.map((id) => (
				<option key={id} value={id} />
			))}
		</datalist>
	)
}
