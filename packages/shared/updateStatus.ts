/** How the installed version stands against the update feed. */
export interface UpdateStatus {
	/** Does the feed offer a newer version? */
	update: boolean
	version: string
	newVersion?: string
}
