import { textsOf } from '../canvas/nodeFields'

/** Those of a request that hold the addresses of what it goes by. */
export const isReferenceField = (name: string): boolean => /(Asset|Image)Urls?$/.test(name)

/** A short mark, the same for the same request. What that goes by may be still to come, and has no part in it. */
export function markOf(request: object): string {
	const asked = Object.entries(request).filter(([name]) => !isReferenceField(name))
	let hash = 0
	for (const char of JSON.stringify(asked)) hash = (Math.imul(hash, 31) + char.charCodeAt(0)) | 0
	return (hash >>> 0).toString(36)
}

/** The addresses of all that it goes by. */
export const referencesOf = (request: object): string[] =>
	Object.entries(request).flatMap(([name, value]) => (isReferenceField(name) ? textsOf([value].flat()) : []))

/** Do both go by the same pictures, films and sounds? */
export const hasSameReferences = (a: object, b: object): boolean => referencesIn(a) === referencesIn(b)

const referencesIn = (request: object): string =>
	JSON.stringify(
		Object.entries(request)
			.filter(([name]) => isReferenceField(name))
			.sort(),
	)
