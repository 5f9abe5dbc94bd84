/** "1:05" */
export function formatPlayTime(seconds: number): string {
	const whole = Math.max(0, Math.floor(seconds))
	return `${Math.floor(whole / 60)}:${String(whole % 60).padStart(2, '0')}`
}

/** "1:05.2" */
export function formatTenths(seconds: number): string {
	// Rounded before it is split, so 59.96 becomes 600 tenths and reads "1:00.0".
	const tenths = Math.round(seconds * 10)
	return `${formatPlayTime(tenths / 10)}.${tenths % 10}`
}
