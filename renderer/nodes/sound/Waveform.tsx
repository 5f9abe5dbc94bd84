/*
 * Draws the bars of a sound and turns pointer and arrow keys into a time to go to. It holds no
 * position itself: a seek goes out through `onSeek`, and the colours change once a new
 * `positionSec` comes in.
 */
import type { KeyboardEvent, PointerEvent } from 'react'
import { useLocale } from '../../core/locale'

const STEP_SEC = 5

interface WaveformProps {
	bars: readonly number[]
	positionSec: number
	/** 0 until it is known. */
	durationSec: number
	onSeek(toSec: number): void
}

/** The waveform of a sound. The user clicks or drags on it to go to another time. */
export function Waveform({ bars, positionSec, durationSec, onSeek }: WaveformProps) {
	const { t } = useLocale()
	const played = durationSec > 0 ? positionSec / durationSec : 0
	// The border between the two paths. With 56 bars, second 30 of 120 gives 0.25 and so 14 played
	// bars.
	const playedBars = Math.round(played * bars.length)

	const seekTo = ({ clientX, currentTarget }: PointerEvent) => {
		if (durationSec === 0) return
		const { left, width } = currentTarget.getBoundingClientRect()
		// A drag can go past the edges, so the share is kept from 0 to 1. At 250 px from the left
		// of a 200 px wide waveform it is 1, the end of the sound.
		onSeek(Math.min(1, Math.max(0, (clientX - left) / width)) * durationSec)
	}
	const onKeyDown = ({ key }: KeyboardEvent) => {
		const step = { ArrowLeft: -STEP_SEC, ArrowRight: STEP_SEC }[key]
		// Other keys have no step and do nothing. From second 3, the left arrow gives -2, which is
		// raised to 0.
		if (step) onSeek(Math.min(durationSec, Math.max(0, positionSec + step)))
	}
	return (
		<div
			role="slider"
			tabIndex={0}
			aria-label={t('audio.progress')}
			aria-valuemin={0}
			aria-valuemax={100}
			aria-valuenow={Math.round(played * 100)}
			onPointerDown={(event) => {
				// Keeps the moves coming to this element after the pointer has left it, so a drag
				// doesn't break off at the edge.
				event.currentTarget.setPointerCapture(event.pointerId)
				seekTo(event)
			}}
			onPointerMove={(event) => event.buttons === 1 && seekTo(event)}
			onKeyDown={onKeyDown}
			className="h-full cursor-pointer touch-none rounded-xs"
		>
			<svg
				aria-hidden
				viewBox={`0 0 ${bars.length} 1`}
				preserveAspectRatio="none"
				strokeWidth={2.5}
				strokeLinecap="round"
				className="size-full overflow-visible [&>path]:[vector-effect:non-scaling-stroke]"
			>
				<path d={drawBars(bars, 0, playedBars)} className="stroke-primary" />
				<path d={drawBars(bars, playedBars, bars.length)} className="stroke-foreground/25" />
			</svg>
		</div>
	)
}

/** Draws many bars as one path, because a board may have hundreds of sounds. */
const drawBars = (bars: readonly number[], from: number, to: number): string =>
	bars
		.slice(from, to)
		.map((height, index) => `M${from + index + 0.5} ${((1 - height) / 2).toFixed(3)}v${height.toFixed(3)}`)
		.join('')
