const HEADERS = { 'User-Agent': 'Vellora/1.0 plugin-install' }

/** The code host's pages, its raw files and its API. */
const CODE_HOSTS: ReadonlySet<string> = new Set(['github.com', 'raw.githubusercontent.com', 'api.github.com'])

/** Use this for everything that is fetched from the market or as a plugin, so that the code host can be replaced. */
export const pluginFetch = (url: string, { headers, ...options }: RequestInit = {}): Promise<Response> =>
	fetch(replaceCodeHost(url), { ...options, headers: { ...headers, ...HEADERS } })

/** Replaces the code host in a URL by the server that `VELLORA_CODE_HOST_URL` names, if that is set. */
function replaceCodeHost(url: string): string {
	const { host, pathname, search } = new URL(url)
	const other = process.env.VELLORA_CODE_HOST_URL
	return other && CODE_HOSTS.has(host) ? new URL(pathname + search, other).href : url
}
