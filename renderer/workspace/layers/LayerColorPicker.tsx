/*
 * Offers a colour for a layer in three ways: fixed swatches, the system's chooser and a field for
 * hex digits. The parent owns the colour and passes it in as `color`. The only state here is the
 * text of the hex field, which follows that colour but may be unfinished while the user types.
 * Swatches and complete hex codes go straight to `onPick`, while the chooser can also report
 * passing colours through `onPreview`.
 */
import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { cn } from '#shared'
import { useLocale } from '../../core/locale'
import { ColorWell, Input } from '../../ui'

const LAYER_COLORS = {
	Purple: '#8b5cf6',
	Emerald: '#10b981',
	Cyan: '#06b6d4',
	Blue: '#3b82f6',
	Amber: '#f59e0b',
	Rose: '#f43f5e',
	Pink: '#ec4899',
	Slate: '#64748b',
} as const

export const FIRST_LAYER_COLOR = LAYER_COLORS.Purple

interface LayerColorPickerProps {
	color: string
	/** Called for each colour that the pointer passes in the system's chooser. Show the colour, but don't store it. */
	onPreview(color: string): void
	/**
	 * Called with the chosen colour, including its "#". Typed digits keep their case, so the value
	 * may have capitals.
	 */
	onPick(color: string): void
}

export function LayerColorPicker({ color, onPreview, onPick }: LayerColorPickerProps) {
	const { t } = useLocale()
	const [digits, setDigits] = useState('')
	// Swatches, the chooser and changes from outside reach the hex field this way, because they
	// change `color` and not the digits.
	useEffect(() => setDigits(color.replace('#', '')), [color])

	const type = (typed: string) => {
		// A pasted colour may begin with "#".
		const written = typed.replace('#', '').slice(0, 6)
		// The text is stored even when it is no colour yet, otherwise nobody could type past the
		// first digit.
		setDigits(written)
		// Three or six hex digits count as complete. Typing `8b5cf6` picks `#8b5` at the third
		// digit and `#8b5cf6` at the sixth; with four or five digits nothing is picked.
		if (/^([\da-f]{3}){1,2}$/i.test(written)) onPick(`#${written}`)
	}
	return (
		<div className="flex flex-wrap items-center gap-2">
			{Object.entries(LAYER_COLORS).map(([name, value]) => {
				// The swatches are written in small letters, so a typed `#8B5CF6` still marks the
				// purple one.
				const isCurrent = value === color.toLowerCase()
				const label = t(`layer.color.${name as keyof typeof LAYER_COLORS}`)
				return (
					<button
						key={name}
						type="button"
						aria-label={label}
						aria-pressed={isCurrent}
						data-tooltip={label}
						onClick={() => onPick(value)}
						style={{ backgroundColor: value }}
						className={cn(
							'flex size-6 items-center justify-center rounded-full text-white transition hover:scale-110',
							isCurrent && 'ring-2 ring-primary ring-offset-2 ring-offset-card',
						)}
					>
						{isCurrent && <Check aria-hidden size={14} strokeWidth={3} />}
					</button>
				)
			})}
			<span className="mx-1 h-5 w-px bg-border" />
			<ColorWell
				label={t('layer.customColor.tooltip')}
				color={color}
				start={FIRST_LAYER_COLOR}
				onPreview={onPreview}
				onPick={onPick}
			/>
			<Input
				icon="#"
				value={digits.toUpperCase()}
				placeholder={t('layer.hexPlaceholder')}
				aria-label={t('layer.hexPlaceholder')}
				onChange={(event) => type(event.target.value)}
				className="w-24 font-mono"
			/>
		</div>
	)
}
