/** The longest step of an animation. After a longer pause in drawing, the animation goes on almost where it was. */
const MAX_STEP_MS = 500
/** A frame that takes longer is slow, as without a graphics card. The whole window waits while it is drawn. */
const SLOW_MS = 40
const BUSY_MS = 150

export interface DrawLoop {
	drawSoon(): void
	drawNow(): void
	stop(): void
}

interface Motion {
	/** A clip of the model is playing. */
	isMoving(): boolean
	/** The window has more to do than usual, so the clip pauses. */
	isBusy(): boolean
}

/** Draws when it is asked to, and on and on while something moves. */
export function drawLoop(draw: (passedMs: number) => void, { isMoving, isBusy }: Motion): DrawLoop {
	let drawnAt = 0
	let frame = 0
	let pause: ReturnType<typeof setTimeout> | undefined

	const stop = () => {
		cancelAnimationFrame(frame)
		clearTimeout(pause)
		frame = 0
	}
	const drawSoon = () => {
		stop()
		frame = requestAnimationFrame(step)
	}
	const step = (now: number) => {
		stop()
		const passedMs = Math.min(now - drawnAt, MAX_STEP_MS)
		drawnAt = now
		draw(passedMs)
		if (!frame && isMoving()) frame = requestAnimationFrame(goOn)
	}
	/** After a slow frame, pauses for twice the time that the frame took, so that the window can do other things. */
	const goOn = (now: number) => {
		const tookMs = now - drawnAt
		if (tookMs < SLOW_MS && !isBusy()) step(now)
		else wait(tookMs * 2)
	}
	const wait = (ms: number) => {
		pause = setTimeout(() => (isBusy() ? wait(BUSY_MS) : drawSoon()), ms)
	}
	return { drawSoon, drawNow: () => step(performance.now()), stop }
}
