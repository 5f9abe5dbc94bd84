/** Where the app's own server answers the addresses of custom schemes. */
export interface SchemeServer {
	schemes: string[]
	host: string
	/** This run's own, so only the app's pages can build such addresses. */
	secret: string
}

/** `my-files://a/b?w=1` is served as `http://<its own name>.<host>/<secret>/my-files/a/b?w=1`. Nothing for other schemes. */
export function servedAddress(url: string, { schemes, host, secret }: SchemeServer): string | undefined {
	const [, scheme = '', rest = ''] = /^([^:]+):\/\/(.*)$/s.exec(url) ?? []
	// The browser opens six connections to one host, and each paused film keeps its own: no other file may wait for them.
	return schemes.includes(scheme) ? `http://${hashOf(rest)}.${host}/${secret}/${scheme}/${rest}` : undefined
}

function hashOf(text: string): string {
	let hash = 0
	for (let at = 0; at < text.length; at++) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) >>> 0
	return hash.toString(36)
}
