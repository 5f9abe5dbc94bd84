/** What people should know before they choose a tool. */
export interface CliCaveat {
	kind: 'billing' | 'availability'
	message: string
}

/** A coding agent's tool, and whether it was found on this computer. */
export interface CliStatus {
	id: string
	name: string
	caveats: CliCaveat[]
	/** It runs the skills itself that people call by a slash. */
	supportsSlashSkills?: true
	available: boolean
	version?: string
	/** The command that installs it, while it isn't available. */
	installHint?: string
	/** Why it isn't available. */
	reason?: string
}

/** A recipe that people call by a slash and its name. */
export interface CliSkill {
	name: string
	description?: string
	body?: string
	source: 'builtin' | 'user' | 'project'
}
