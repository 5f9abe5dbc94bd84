const TICK_MS = 1000

let passedMs = 0
// Each tick counts as planned: on some systems the steady clock runs on while the computer sleeps, too.
setInterval(() => (passedMs += TICK_MS), TICK_MS).unref()

/** The time since the start that the computer was awake, whatever its clock says. */
export const awakeMs = (): number => passedMs
