import { useEffect, useState } from 'react'

/** A backlog is worked off in about this many frames. */
const FRAMES = 10
const MIN_CHANGES = 2
const MAX_CHANGES = 16

/**
 * Follows a set of wanted items with a few changes a frame, so that moving the view never waits for what comes into it.
 * Another `document` is shown at once.
 */
export function useGradually<Detail>(
	wanted: ReadonlyMap<string, Detail>,
	document: unknown,
): ReadonlyMap<string, Detail> {
	const [shownFor, setShownFor] = useState(document)
	const [shown, setShown] = useState(wanted)
	if (shownFor !== document) {
		setShownFor(document)
		setShown(wanted)
	}
	useEffect(() => {
		if (shown === wanted) return
		const frame = requestAnimationFrame(() => setShown(stepToward(wanted, shown)))
		return () => cancelAnimationFrame(frame)
	}, [shown, wanted])
	return shown
}

function stepToward<Detail>(wanted: ReadonlyMap<string, Detail>, shown: ReadonlyMap<string, Detail>) {
	const changed = [...wanted].filter(([id, detail]) => shown.get(id) !== detail)
	const gone = [...shown.keys()].filter((id) => !wanted.has(id))
	const backlog = changed.length + gone.length
	const changes = Math.min(Math.max(Math.ceil(backlog / FRAMES), MIN_CHANGES), MAX_CHANGES)
	if (backlog <= changes) return wanted

	const next = new Map(shown)
	for (const [id, detail] of changed.slice(0, changes)) next.set(id, detail)
	for (const id of gone.slice(0, Math.max(0, changes - changed.length))) next.delete(id)
	return next
}
