import type { ReactNode } from 'react'
import type { TextKey } from '../../core/locale'
import { useLocale } from '../../core/locale'

type Limit = 'maxOutputTokens' | 'maxRefImages'

const LIMITS: {
	limit: Limit
	texts: 'provider.maxOutput' | 'provider.maxRefImages'
	min: number
	max: number
	step: number
}[] = [
	{ limit: 'maxOutputTokens', texts: 'provider.maxOutput', min: 1, max: 200_000, step: 256 },
	{ limit: 'maxRefImages', texts: 'provider.maxRefImages', min: 0, max: 100, step: 1 },
]

interface NumberFieldProps {
	type: 'number'
	min: number
	max: number
	step: number
	placeholder: string
	className: string
}

interface LimitFieldsProps {
	/** The field for one limit. */
	children(limit: Limit, props: NumberFieldProps): ReactNode
}

/** How much a model writes, and how many pictures it takes. */
export function LimitFields({ children }: LimitFieldsProps) {
	const { t } = useLocale()
	return (
		<div className="flex flex-wrap items-center gap-x-4 gap-y-1.5">
			{LIMITS.map(({ limit, texts, min, max, step }) => (
				// biome-ignore lint/a11y/noLabelWithoutControl: the control comes as children
				<label
					key={limit}
					data-tooltip={t(`${texts}.tooltip` satisfies TextKey)}
					className="flex items-center gap-1.5 text-muted-foreground text-xs"
				>
					{t(`${texts}.label`)}
					{children(limit, {
						type: 'number',
						min,
						max,
						step,
						placeholder: t(`${texts}.placeholder`),
						className: 'h-[26px] w-20 px-2 text-foreground',
					})}
				</label>
			))}
		</div>
	)
}

/** Returns `undefined` for an empty field and for a number below the minimum. The usual limit applies then. */
export function readLimit(limit: Limit, typed: string): number | undefined {
	const { min, max } = LIMITS.find((field) => field.limit === limit)!
	const number = typed.trim() === '' ? Number.NaN : Math.round(Number(typed))
	return number >= min ? Math.min(max, number) : undefined
}
