/** The newest film or song from where the site usually keeps them, else the newest of all. */
export function chooseMedia(site: string, urls: string[], usualHosts: readonly string[]): string | undefined {
	// For whoever looks why the wrong one was taken.
	if (process.env.VELLORA_WEB_DEBUG === '1') console.log(`[${site}] media candidates:`, JSON.stringify(urls))
	return urls.findLast((url) => usualHosts.some((host) => url.includes(host))) ?? urls.at(-1)
}
