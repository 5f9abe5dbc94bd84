/*
 * Draws one chip for each known capability, pressed if it is in `caps`. It keeps no state: a click
 * only reports the capability, and the parent decides what the new list is.
 */
import { MODEL_CAPABILITIES, type ModelCapability } from '#shared'
import { useLocale } from '../../core/locale'
import { Chip } from '../../ui'

interface CapabilityChipsProps {
	caps: readonly ModelCapability[]
	/**
	 * Called for pressed and unpressed chips alike, so the caller must work out whether to add or
	 * remove.
	 */
	onToggle(cap: ModelCapability): void
}

export function CapabilityChips({ caps, onToggle }: CapabilityChipsProps) {
	const { t } = useLocale()
	return (
		<div className="flex flex-wrap gap-1">
			{MODEL_CAPABILITIES.map((cap) => (
				<Chip
					key={cap}
					size="sm"
					pressed={caps.includes(cap)}
					tooltip={t(caps.includes(cap) ? 'provider.model.capTooltip.remove' : 'provider.model.capTooltip.add', {
						cap: t(`capability.${cap}`),
					})}
					onClick={() => onToggle(cap)}
				>
					{t(`capability.${cap}`)}
				</Chip>
			))}
		</div>
	)
}
