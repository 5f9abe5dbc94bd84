import { useEffect, useRef } from 'react'

interface ColorWellProps {
	/** The accessible name and the tooltip. */
	label: string
	color: string
	/** Where the chooser starts when the colour is not written with six digits. */
	start: string
	/** Called for each colour while the user is still choosing. Show it, but don't store it. */
	onPreview(color: string): void
	/** Called with the final colour, at the latest when this button disappears or the page closes. */
	onPick(color: string): void
}

/** A round button that shows a colour and opens a colour chooser. */
export function ColorWell({ label, color, start, onPreview, onPick }: ColorWellProps) {
	const field = useRef<HTMLInputElement>(null)
	const passed = useRef<string>(undefined)
	const pick = useRef(onPick)
	pick.current = onPick

	useEffect(() => {
		const end = () => {
			const last = passed.current
			passed.current = undefined
			if (last !== undefined) pick.current(last)
		}
		const listening = new AbortController()
		// React's `onChange` fires for each colour, while the browser's `change` event only fires when the chooser closes.
		field.current?.addEventListener('change', end, { signal: listening.signal })
		addEventListener('pagehide', end, { signal: listening.signal })
		return () => {
			listening.abort()
			end()
		}
	}, [])

	return (
		<span
			data-tooltip={label}
			style={{ backgroundColor: color }}
			className="relative size-6 shrink-0 rounded-full border shadow-sm transition hover:scale-110"
		>
			<input
				ref={field}
				type="color"
				aria-label={label}
				value={/^#[\da-f]{6}$/i.test(color) ? color : start}
				onChange={({ target }) => {
					passed.current = target.value
					onPreview(target.value)
				}}
				className="absolute inset-0 size-full cursor-pointer rounded-full opacity-0"
			/>
		</span>
	)
}
