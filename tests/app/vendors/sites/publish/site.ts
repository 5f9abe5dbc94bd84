/** What the pages of all platforms share. */

export interface SiteState {
	isSignedIn: boolean
	/** The selector of an element that is missing in the page. */
	lacks?: string
	/** The platform refuses each post and shows a reason. */
	refuses?: boolean
	/**
	 * A question that replaces the form after the click on its button. The post goes on once the user has confirmed it.
	 */
	question?: string
	/** The question is on another page, which takes a while to load. */
	isSlow?: boolean
	/** The question comes a moment after the click and lies over the form, which stays. */
	isOverForm?: boolean
}

export const ask = async <Answer>(path: string, body?: object): Promise<Answer> => {
	const headers = { 'content-type': 'application/json' }
	return (await fetch(path, body && { method: 'POST', body: JSON.stringify(body), headers })).json()
}

/** Uploads a file and returns its id on the platform. */
export const upload = async (file: File): Promise<number> => {
	const answer = await fetch(`/files?name=${encodeURIComponent(file.name)}&type=${encodeURIComponent(file.type)}`, {
		method: 'POST',
		body: file,
	})
	return (await answer.json()).id
}
