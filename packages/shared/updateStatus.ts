/** The installed version, and the newest one that the update feed offers. */
export interface UpdateStatus {
	/** Does the feed offer a newer version? */
	update: boolean
	version: string
	newVersion?: string
}
