/*
 * Lets the user pick one model from a list of candidates, and clear the choice if the caller
 * passes `onClear`. The combobox works with string keys, so each candidate is turned into a key
 * for it, and the key it reports is turned back into a candidate for `onChange`. The component
 * keeps no choice of its own.
 */
import { X } from 'lucide-react'
import { knownName, useLocale } from '../../core/locale'
import { modelKey } from '../../nodes/models'
import { Combobox, IconButton } from '../../ui'
import type { RouteCandidate } from './routeCandidates'

interface RouteModelPickerProps {
	/** The accessible name. */
	label: string
	candidates: RouteCandidate[]
	/** The chosen model. `candidates` may lack it. */
	value: RouteCandidate | undefined
	onChange(picked: RouteCandidate): void
	/** Absent when there is nothing to clear. */
	onClear?(): void
}

/**
 * Holds the provider as well as the model, so that the same model id at two providers gives two
 * options.
 */
const keyOf = ({ providerId, modelId }: RouteCandidate) => modelKey(providerId, modelId)

export function RouteModelPicker({ label, candidates, value, onChange, onClear }: RouteModelPickerProps) {
	const { t } = useLocale()
	// No value counts as listed, so `offered` never gets an undefined entry.
	const isListed = !value || candidates.some((candidate) => keyOf(candidate) === keyOf(value))
	// A chosen model that isn't a candidate is put first, so that the combobox has an option to
	// show for it.
	const offered = isListed ? candidates : [value, ...candidates]
	return (
		<div className="grid grid-cols-[minmax(0,1fr)_auto] items-center gap-1">
			<Combobox
				label={label}
				value={value && keyOf(value)}
				options={offered.map((candidate) => ({
					value: keyOf(candidate),
					label: `${knownName(candidate.modelId)} · ${knownName(candidate.providerName)}`,
				}))}
				onChange={(key) => {
					// Searches `offered`, not `candidates`, because the chosen model may be only
					// in the former.
					const picked = offered.find((candidate) => keyOf(candidate) === key)
					if (picked) onChange(picked)
				}}
				placeholder={t('routing.selectModel.placeholder')}
				emptyText={t('routing.search.empty')}
			/>
			{onClear && (
				<IconButton label={t('routing.clear.tooltip')} onClick={onClear}>
					<X />
				</IconButton>
			)}
		</div>
	)
}
