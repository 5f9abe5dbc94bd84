import { textsOf } from '../canvas/nodeFields'

/** Whether this is the name of a field such as `refAssetUrls`, which holds the URLs of reference files. */
export const isReferenceField = (name: string): boolean => /(Asset|Image)Urls?$/.test(name)

/** A hash of the request without its reference files, because their URLs change once other jobs have made them. */
export function hashRequest(request: object): string {
	const asked = Object.entries(request).filter(([name]) => !isReferenceField(name))
	let hash = 0
	for (const char of JSON.stringify(asked)) hash = (Math.imul(hash, 31) + char.charCodeAt(0)) | 0
	return (hash >>> 0).toString(36)
}

/** The URLs in the reference fields of a request. */
export const referencesOf = (request: object): string[] =>
	Object.entries(request).flatMap(([name, value]) => (isReferenceField(name) ? textsOf([value].flat()) : []))

/** Whether the reference fields of two requests are equal. */
export const hasSameReferences = (a: object, b: object): boolean => referencesIn(a) === referencesIn(b)

const referencesIn = (request: object): string =>
	JSON.stringify(
		Object.entries(request)
			.filter(([name]) => isReferenceField(name))
			.sort(),
	)
