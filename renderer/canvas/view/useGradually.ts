import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { type DrawnView, isViewMoving } from './drawnView'

/** How many new items a frame can take without a stutter. */
const STEP = 24
/**
 * How many new items are shown at once if the board has changed and not the view, such as when the user opens another
 * canvas.
 */
const AT_ONCE = 150

type Items<Detail> = ReadonlyMap<string, Detail>

interface Pace {
	/** The view that the items were chosen for. */
	view: DrawnView
	/** The ids of items that are shown at once. */
	urgent: ReadonlySet<string>
}

/** Returns the wanted items. New ones that come into view are added over several frames, so that no frame is late. */
export function useGradually<Detail>(wanted: Items<Detail>, { view, urgent }: Pace): Items<Detail> {
	const { isMoving } = view
	const [shown, setShown] = useState(wanted)
	const [seen, setSeen] = useState({ wanted, view })

	let now = shown
	if (seen.wanted !== wanted) {
		setSeen({ wanted, view })
		const step = seen.view === view ? AT_ONCE : stepAfter(shown, isMoving)
		now = nextOf(shown, wanted, { isMoving, step, urgent })
		if (now !== shown) setShown(now)
	}

	useEffect(() => {
		if (shown === wanted || (isMoving && changesBetween(shown, wanted).length === 0)) return
		const bring = () => setShown(nextOf(shown, wanted, { isMoving, step: stepAfter(shown, isMoving) }))
		return isMoving ? inNextFrame(bring) : inNextFrame(bring, isViewMoving)
	}, [shown, wanted, isMoving])
	return now
}

/** Becomes `true` a frame later than `wanted`, so that no frame has to do the work of both. */
export function useFrameLater(wanted: boolean): boolean {
	const [isDue, setDue] = useState(wanted)
	if (isDue && !wanted) setDue(false)
	useEffect(() => {
		if (wanted && !isDue) return inNextFrame(() => setDue(true), isViewMoving)
	}, [wanted, isDue])
	return isDue && wanted
}

/** Changes a state in the next frame, or in the first one in which `isBusy` returns `false`. */
function inNextFrame(change: () => void, isBusy = () => false): () => void {
	const draw = () => {
		if (isBusy()) frame = requestAnimationFrame(draw)
		else flushSync(change)
	}
	let frame = requestAnimationFrame(draw)
	return () => cancelAnimationFrame(frame)
}

/** With many items on the screen a frame takes longer anyway, so larger steps bring the rest sooner. */
const stepAfter = (shown: Items<unknown>, isMoving: boolean): number =>
	isMoving ? STEP : Math.max(STEP, Math.ceil(shown.size / 2))

const changesBetween = <Detail>(shown: Items<Detail>, wanted: Items<Detail>) =>
	[...wanted].filter(([id, detail]) => shown.get(id) !== detail)

interface Step {
	isMoving: boolean
	step: number
	/** Without it, the step is taken even if it isn't the last one. */
	urgent?: ReadonlySet<string>
}

/** The items to show next. Items that are no longer wanted are removed with the last step, once the view rests. */
function nextOf<Detail>(shown: Items<Detail>, wanted: Items<Detail>, { isMoving, step, urgent }: Step): Items<Detail> {
	const changes = changesBetween(shown, wanted)
	const isLast = changes.length <= step
	if (isLast && !isMoving) return wanted
	const next = isLast || !urgent ? changes.slice(0, step) : changes.filter(([id]) => urgent.has(id))
	return next.length > 0 ? new Map([...shown, ...next]) : shown
}
