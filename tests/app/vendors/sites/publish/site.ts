/** What the platforms' pages have in common. */

export interface SiteState {
	isSignedIn: boolean
	/** The selector of a part that the page has lost. */
	lacks?: string
	/** The platform takes no post, and says why. */
	refuses?: boolean
	/** After the click the platform shows this in place of its form, and takes the post once that is confirmed. */
	question?: string
	/** The question stands on a page of its own, which takes a while to show it. */
	isSlow?: boolean
}

export const ask = async <Answer>(path: string, body?: object): Promise<Answer> => {
	const headers = { 'content-type': 'application/json' }
	return (await fetch(path, body && { method: 'POST', body: JSON.stringify(body), headers })).json()
}

/** Gives the platform a file, and tells what it calls it there. */
export const upload = async (file: File): Promise<number> => {
	const answer = await fetch(`/files?name=${encodeURIComponent(file.name)}&type=${encodeURIComponent(file.type)}`, {
		method: 'POST',
		body: file,
	})
	return (await answer.json()).id
}
