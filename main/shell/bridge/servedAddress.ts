/** Where the app's own server answers the addresses of custom schemes. */
export interface SchemeServer {
	schemes: string[]
	/** Without a slash at its end. It holds this run's secret, so only the app's pages can build such addresses. */
	address: string
}

/** `my-files://a/b?w=1` is served as `<address>/my-files/a/b?w=1`. Nothing for addresses of other schemes. */
export function servedAddress(url: string, { schemes, address }: SchemeServer): string | undefined {
	const [, scheme = '', rest = ''] = /^([^:]+):\/\/(.*)$/s.exec(url) ?? []
	return schemes.includes(scheme) ? `${address}/${scheme}/${rest}` : undefined
}
