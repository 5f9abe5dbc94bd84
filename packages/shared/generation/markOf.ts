/** A short mark, the same for the same request. */
export function markOf(request: object): string {
	let hash = 0
	for (const char of JSON.stringify(request)) hash = (Math.imul(hash, 31) + char.charCodeAt(0)) | 0
	return (hash >>> 0).toString(36)
}
