/** What moves goes on from where it was when nothing was drawn for a while. */
const MAX_STEP_MS = 500
/** Without a graphics card each picture takes long, and the whole window waits for it. */
const SLOW_MS = 40
const BUSY_MS = 150

export interface DrawLoop {
	drawSoon(): void
	drawNow(): void
	stop(): void
}

interface Motion {
	/** Something moves by itself. */
	isMoving(): boolean
	/** The window has more to do than usual: what moves waits meanwhile. */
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
	/** A slow picture leaves the window twice the time that it took. */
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
