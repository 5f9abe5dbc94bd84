const TICK_MS = 1000

let passedMs = 0
// Counts ticks, because on some systems `performance.now()` runs on while the computer sleeps.
setInterval(() => (passedMs += TICK_MS), TICK_MS).unref()

/** The time since the start that the computer was awake, whatever its clock says. */
export const awakeMs = (): number => passedMs
