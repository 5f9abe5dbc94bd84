const UNITS = ['B', 'KB', 'MB', 'GB', 'TB']

/** As people read it: "1.5 KB", "10 KB". */
export function formatBytes(bytes: number): string {
	let value = bytes
	let unit = 0
	while (value >= 1024 && unit < UNITS.length - 1) {
		value /= 1024
		unit++
	}
	return `${value.toFixed(unit > 0 && value < 10 ? 1 : 0)} ${UNITS[unit]}`
}
