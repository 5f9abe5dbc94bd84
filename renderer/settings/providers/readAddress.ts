/** Addresses on this computer or in its network. A host name without a dot is one too. */
const NEARBY =
	/^(127\.|10\.|192\.168\.|172\.(1[6-9]|2\d|3[01])\.|\[(::1|f[cde])|[^./]+(:|\/|$)|[^/:]+\.(local|lan|home|internal)(:|\/|$))/i

/** The end of the address of an API call. Vendors' guides show such addresses, and users copy them. */
const CALL = /\/((chat\/)?completions|responses|messages|images\/generations|models)\/?$/

/**
 * Turns a typed address into the one to store. Adds a missing `http://` or `https://`, and removes the path of an API
 * call, such as `/chat/completions`.
 */
export function readAddress(typed: string): string {
	const address = typed.trim().replace(CALL, '')
	if (address === '' || address.includes('://')) return address
	return `${NEARBY.test(address) ? 'http' : 'https'}://${address}`
}
