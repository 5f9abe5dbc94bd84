import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { isViewMoving } from './drawnView'

/** So many new items a moving view takes without a stutter, and so many one that rests. */
const MOVING_STEP = 24
const RESTING_STEP = 150

type Items<Detail> = ReadonlyMap<string, Detail>

interface Pace {
	isMoving: boolean
	/** They never wait. */
	urgent: ReadonlySet<string>
}

/** Follows a set of wanted items without ever making a frame wait for hundreds of them. */
export function useGradually<Detail>(wanted: Items<Detail>, { isMoving, urgent }: Pace): Items<Detail> {
	const [shown, setShown] = useState(wanted)
	const [seen, setSeen] = useState(wanted)

	let now = shown
	if (seen !== wanted) {
		setSeen(wanted)
		now = nextOf(shown, wanted, { isMoving, urgent })
		if (now !== shown) setShown(now)
	}

	useEffect(() => {
		if (shown === wanted || (isMoving && changesBetween(shown, wanted).length === 0)) return
		let frame = 0
		const bring = () => {
			// Whoever takes hold of the view in the meantime goes first.
			if (isMoving || !isViewMoving()) flushSync(() => setShown(nextOf(shown, wanted, { isMoving, isDue: true })))
			else frame = requestAnimationFrame(bring)
		}
		frame = requestAnimationFrame(bring)
		return () => cancelAnimationFrame(frame)
	}, [shown, wanted, isMoving])
	return now
}

const changesBetween = <Detail>(shown: Items<Detail>, wanted: Items<Detail>) =>
	[...wanted].filter(([id, detail]) => shown.get(id) !== detail)

interface Step {
	isMoving: boolean
	isDue?: boolean
	urgent?: ReadonlySet<string>
}

/** What to show next. What is no longer wanted goes with the last step, and not before the view rests. */
function nextOf<Detail>(shown: Items<Detail>, wanted: Items<Detail>, { isMoving, isDue, urgent }: Step): Items<Detail> {
	const changes = changesBetween(shown, wanted)
	const step = isMoving ? MOVING_STEP : RESTING_STEP
	const isLast = changes.length <= step
	if (isLast && !isMoving) return wanted
	const next = isLast || isDue ? changes.slice(0, step) : changes.filter(([id]) => urgent?.has(id))
	return next.length > 0 ? new Map([...shown, ...next]) : shown
}
