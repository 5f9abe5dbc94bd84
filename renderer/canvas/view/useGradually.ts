import { useEffect, useState } from 'react'
import { flushSync } from 'react-dom'
import { isViewMoving } from './drawnView'

/** How many new items a frame can take without a stutter, while the view moves and while it rests. */
const MOVING_STEP = 24
const RESTING_STEP = 150

type Items<Detail> = ReadonlyMap<string, Detail>

interface Pace {
	isMoving: boolean
	/** The ids of items that are shown at once. */
	urgent: ReadonlySet<string>
}

/** Returns the wanted items. Hundreds of new ones are added over several frames, so that no frame is late. */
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
			// If the user has started to move the view meanwhile, the items wait until it rests.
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

/** The items to show next. Items that are no longer wanted are removed with the last step, once the view rests. */
function nextOf<Detail>(shown: Items<Detail>, wanted: Items<Detail>, { isMoving, isDue, urgent }: Step): Items<Detail> {
	const changes = changesBetween(shown, wanted)
	const step = isMoving ? MOVING_STEP : RESTING_STEP
	const isLast = changes.length <= step
	if (isLast && !isMoving) return wanted
	const next = isLast || isDue ? changes.slice(0, step) : changes.filter(([id]) => urgent?.has(id))
	return next.length > 0 ? new Map([...shown, ...next]) : shown
}
