/** This computer and its network. A name without a dot is one of theirs too. */
const NEARBY =
	/^(127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.|\[(::1|f[cde])|[^./]+(:|\/|$)|[^/:]+\.(local|lan|home|internal)(:|\/|$))/i

/** Vendors' guides show whole calls, and people copy those. */
const CALL = /\/((chat\/)?completions|responses|messages|images\/generations|models)\/?$/

/** An address as it is stored: people leave out how it begins, and add what is called there. */
export function readAddress(typed: string): string {
	const address = typed.trim().replace(CALL, '')
	if (address === '' || address.includes('://')) return address
	return `${NEARBY.test(address) ? 'http' : 'https'}://${address}`
}
