let localBaseUrl: string | undefined

/** Where the app's own small web service listens; undefined once it has ended. */
export function setLocalWebUrl(url: string | undefined): void {
	localBaseUrl = url
}

/** The web service for accounts, statistics and help pages, without a slash at the end; undefined when none runs. */
export const findWebBaseUrl = (): string | undefined =>
	(process.env.VELLORA_WEB_URL || localBaseUrl)?.replace(/\/+$/, '')

/** Whether the web service is the app's own. Its pages understand parameters that another service may not know. */
export const isOwnWebService = (): boolean => !process.env.VELLORA_WEB_URL

export function webBaseUrl(): string {
	const url = findWebBaseUrl()
	if (!url) throw new Error('The web service is not running')
	return url
}
