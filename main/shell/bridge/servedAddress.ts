/** Where the app's own server answers the addresses of custom schemes. */
export interface SchemeServer {
	schemes: string[]
	host: string
	/** A new one for each run of the app, so only the app's pages can build such addresses. */
	secret: string
}

/** Turns `my-files://a/b?w=1` into `http://<hash>.<host>/<secret>/my-files/a/b?w=1`. `undefined` for other schemes. */
export function servedAddress(url: string, { schemes, host, secret }: SchemeServer): string | undefined {
	const [, scheme = '', rest = ''] = /^([^:]+):\/\/(.*)$/s.exec(url) ?? []
	// Each file gets a host name of its own. The browser opens at most six connections to one host, and each paused film
	// keeps one, so other files would have to wait.
	return schemes.includes(scheme) ? `http://${hashOf(rest)}.${host}/${secret}/${scheme}/${rest}` : undefined
}

function hashOf(text: string): string {
	let hash = 0
	for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) >>> 0
	return hash.toString(36)
}
