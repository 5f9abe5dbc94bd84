import { createHash } from 'node:crypto'
import { join } from 'node:path'
import { BrowserProfile, type Profile, type ProfileOptions } from './profile'

/** The browser profiles of this user, by the name of their partition. */
export class Profiles {
	/** The app is closing. What was at work in them fails now, whatever it was. */
	hasEnded = false
	private readonly known = new Map<string, BrowserProfile>()

	constructor(
		private readonly dir: string,
		private readonly options: Omit<ProfileOptions, 'profileDir'>,
	) {}

	/** `partition` is such as "persist:prov:doubao-web". Nothing is started before the profile is used. */
	of(partition: string): Profile {
		const known = this.known.get(partition)
		if (known) return known
		const profile = new BrowserProfile({ ...this.options, profileDir: join(this.dir, folderOf(partition)) })
		this.known.set(partition, profile)
		return profile
	}

	/** As their users would, who are then as far as they have come. */
	closeSignInWindows(): void {
		for (const profile of this.known.values()) profile.closeSignInWindow()
	}

	/** Nothing of them is left running. */
	async end(): Promise<void> {
		this.hasEnded = true
		await Promise.all([...this.known.values()].map((profile) => profile.end()))
	}
}

/** Names may hold what no folder's name can, and differ only in case. */
function folderOf(partition: string): string {
	const mark = createHash('sha256').update(partition).digest('hex').slice(0, 8)
	return `${partition
		.replace(/^persist:/, '')
		.replace(/[^\w-]+/g, '_')
		.slice(0, 60)}-${mark}`
}
