type Version = [number, number, number]

function parseVersion(text: string | undefined): Version | undefined {
	const parts = (text ?? '').split('.').map((part) => Number(/^\d+/.exec(part)?.[0]))
	if (parts.length > 3 || parts.some(Number.isNaN)) return undefined
	const [major = 0, minor = 0, patch = 0] = parts
	return [major, minor, patch]
}

/** Above zero if the first version is newer. A text that `parseVersion` can't read counts as 0.0.0. */
export function compareVersions(first: string | undefined, second: string | undefined): number {
	const one = parseVersion(first) ?? [0, 0, 0]
	const other = parseVersion(second) ?? [0, 0, 0]
	return one[0] - other[0] || one[1] - other[1] || one[2] - other[2]
}

/** Whether `compareVersions` finds that `current` isn't older than `required`. True without a usable requirement. */
export const meetsMinVersion = (current: string, required?: string): boolean =>
	parseVersion(required) === undefined || compareVersions(current, required) >= 0
