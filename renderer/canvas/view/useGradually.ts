import { useEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'

/** What a frame may spend on new items. */
const STEP_MS = 2
const MIN_STEP = 4
const MAX_STEP = 60

interface Pace {
	/** Another one is shown at once. */
	document: unknown
	/** So many changes are made together; more come a few a frame. */
	atOnce: number
	/** Leaves what is no longer wanted for later. */
	keepsOld: boolean
}

/** Follows a set of wanted items without ever making a frame wait for hundreds of them. */
export function useGradually<Detail>(wanted: ReadonlyMap<string, Detail>, pace: Pace): ReadonlyMap<string, Detail> {
	const { document, atOnce, keepsOld } = pace
	const [shown, setShown] = useState(wanted)
	const [seen, setSeen] = useState({ wanted, document })
	const step = useRef(MIN_STEP)

	let now = shown
	if (seen.wanted !== wanted || seen.document !== document) {
		setSeen({ wanted, document })
		if (seen.document !== document) now = wanted
		else if (changesBetween(shown, wanted).length <= atOnce) now = keepsOld ? new Map([...shown, ...wanted]) : wanted
		if (now !== shown) setShown(now)
	}

	useEffect(() => {
		if (shown === wanted || (keepsOld && changesBetween(shown, wanted).length === 0)) return
		const frame = requestAnimationFrame(() => {
			const began = performance.now()
			flushSync(() => setShown(stepToward(wanted, shown, Math.round(step.current))))
			const affordable = (step.current * STEP_MS) / (performance.now() - began)
			step.current = Math.min(Math.max(affordable, MIN_STEP), MAX_STEP)
		})
		return () => cancelAnimationFrame(frame)
	}, [shown, wanted, keepsOld])
	return now
}

type Items<Detail> = ReadonlyMap<string, Detail>

const changesBetween = <Detail>(shown: Items<Detail>, wanted: Items<Detail>) =>
	[...wanted].filter(([id, detail]) => shown.get(id) !== detail)

function stepToward<Detail>(wanted: Items<Detail>, shown: Items<Detail>, step: number): Items<Detail> {
	const changes = changesBetween(shown, wanted)
	const old = [...shown.keys()].filter((id) => !wanted.has(id))
	if (changes.length + old.length <= step) return wanted
	const next = new Map([...shown, ...changes.slice(0, step)])
	for (const id of old.slice(0, Math.max(0, step - changes.length))) next.delete(id)
	return next
}
