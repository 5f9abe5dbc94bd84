/*
 * Lets the user pick from a fixed list of lengths with a slider that moves over positions in the
 * list, not over seconds.
 */
import { useState } from 'react'
import { Slider } from '../../ui'

interface LengthSectionProps {
	title: string
	/** From the shortest to the longest. */
	lengths: readonly number[]
	current: number | undefined
	onPick(seconds: number): void
}

/** A slider to choose one of many lengths. */
export function LengthSection({ title, lengths, current, onPick }: LengthSectionProps) {
	const [dragged, drag] = useState<number>()
	// With lengths 4, 10 and 15, a current 10 gives position 1; a length that isn't listed shows
	// the first.
	const shown = dragged ?? Math.max(0, lengths.indexOf(current ?? 0))
	return (
		<fieldset className="grid gap-1">
			<legend className="contents">
				<span className="flex justify-between text-xs">
					<span className="text-muted-foreground">{title}</span>
					<output className="font-medium tabular-nums">{lengths[shown]}s</output>
				</span>
			</legend>
			<Slider
				label={title}
				max={lengths.length - 1}
				value={shown}
				onChange={drag}
				onCommit={(index) => {
					// Otherwise the slider would stay here when `current` changes later.
					drag(undefined)
					onPick(lengths[index]!)
				}}
			/>
		</fieldset>
	)
}
