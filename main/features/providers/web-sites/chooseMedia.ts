/** Picks the address of the film or song: the last one from the site's usual hosts, else the last of all. */
export function chooseMedia(site: string, urls: string[], usualHosts: readonly string[]): string | undefined {
	// Helps to find out why the wrong file was taken.
	if (process.env.VELLORA_WEB_DEBUG === '1') console.log(`[${site}] media candidates:`, JSON.stringify(urls))
	return urls.findLast((url) => usualHosts.some((host) => url.includes(host))) ?? urls.at(-1)
}
