import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { BrowserProfile, type Profile, type ProfileOptions } from './profile'

/** The browser profiles for the user's accounts at web sites, by their names. */
export class Profiles {
	/** The app is closing, so all work in the profiles fails now. */
	hasEnded = false
	private readonly known = new Map<string, BrowserProfile>()

	constructor(
		private readonly dir: string,
		private readonly options: Omit<ProfileOptions, 'profileDir'>,
	) {}

	/** `partition` is the profile's name, such as "persist:prov:doubao-web". No browser starts before it is needed. */
	of(partition: string): Profile {
		const known = this.known.get(partition)
		if (known) return known
		const profile = new BrowserProfile({ ...this.options, profileDir: join(this.dir, folderOf(partition)) })
		this.known.set(partition, profile)
		return profile
	}

	/** Closes the sign-in windows as the user would, so that their cookies are stored. */
	closeSignInWindows(): void {
		for (const profile of this.known.values()) profile.closeSignInWindow()
	}

	/** Ends the browsers of all profiles. */
	async end(): Promise<void> {
		this.hasEnded = true
		await Promise.all([...this.known.values()].map((profile) => profile.end()))
	}
}

/** Replaces characters that folder names can't have. The hash also tells names apart that differ only in case. */
function folderOf(partition: string): string {
	const mark = createHash('sha256').update(partition).digest('hex').slice(0, 8)
	return `${partition
		.replace(/^persist:/, '')
		.replace(/[^\w-]+/g, '_')
		.slice(0, 60)}-${mark}`
}
