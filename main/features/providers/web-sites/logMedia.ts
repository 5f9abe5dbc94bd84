/** For whoever looks why the wrong film or song was taken. */
export function logMedia(site: string, urls: string[]): void {
	if (process.env.VELLORA_WEB_DEBUG === '1') console.log(`[${site}] media candidates:`, JSON.stringify(urls))
}
