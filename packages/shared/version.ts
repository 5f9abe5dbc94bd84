type Version = [number, number, number]

/** Splits a version such as `1.2.0-beta.1` at its first dash. */
function splitVersion(version: string): [numbers: string, preRelease?: string] {
	const dash = version.indexOf('-')
	return dash < 0 ? [version] : [version.slice(0, dash), version.slice(dash + 1)]
}

function parseVersion(text = ''): Version | undefined {
	const parts = splitVersion(text)[0]
		.split('.')
		.map((part) => Number(/^\d+/.exec(part)?.[0]))
	if (parts.length > 3 || parts.some(Number.isNaN)) return undefined
	const [major = 0, minor = 0, patch = 0] = parts
	return [major, minor, patch]
}

/** Above zero if the first version is newer. A text that `parseVersion` can't read counts as 0.0.0. */
function compareNumbers(first: string | undefined, second: string | undefined): number {
	const one = parseVersion(first) ?? [0, 0, 0]
	const other = parseVersion(second) ?? [0, 0, 0]
	return one[0] - other[0] || one[1] - other[1] || one[2] - other[2]
}

/** Above zero if the first version is newer: 1.2.0-beta.2 < 1.2.0-beta.10 < 1.2.0. */
export function compareVersions(first: string, second: string): number {
	const numbers = compareNumbers(first, second)
	if (numbers !== 0) return numbers
	const [[, one], [, other]] = [splitVersion(first), splitVersion(second)]
	if (one === undefined || other === undefined) return Number(one === undefined) - Number(other === undefined)
	return one.localeCompare(other, 'en', { numeric: true, sensitivity: 'variant' })
}

/**
 * Whether `current` isn't older than `required`. True without a usable requirement. A version such as 1.2.0-beta.1 counts
 * as 1.2.0 here, because it already has what came with 1.2.0.
 */
export const meetsMinVersion = (current: string, required?: string): boolean =>
	parseVersion(required) === undefined || compareNumbers(current, required) >= 0
