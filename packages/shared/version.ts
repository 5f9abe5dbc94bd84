type Version = [number, number, number]

function parseVersion(text: string | undefined): Version | undefined {
	const parts = (text ?? '').split('.').map((part) => Number(/^\d+/.exec(part)?.[0]))
	if (parts.length > 3 || parts.some(Number.isNaN)) return undefined
	const [major = 0, minor = 0, patch = 0] = parts
	return [major, minor, patch]
}

/** True when there is no usable requirement, or the current version is at least the required one. */
export function meetsMinVersion(current: string, required?: string): boolean {
	const needed = parseVersion(required)
	if (!needed) return true
	const have = parseVersion(current) ?? [0, 0, 0]
	const first = have.findIndex((part, index) => part !== needed[index])
	return first === -1 || have[first]! > needed[first]!
}
