/** A warning that the user sees before choosing a tool. */
export interface CliCaveat {
	kind: 'billing' | 'availability'
	message: string
}

/** A coding agent's tool, and whether it was found on this computer. */
export interface CliStatus {
	id: string
	name: string
	caveats: CliCaveat[]
	/** The tool itself understands a slash with the name of a `CliSkill`, so the app doesn't insert the instructions. */
	supportsSlashSkills?: true
	available: boolean
	version?: string
	/** The command that installs the tool, if it isn't available. */
	installHint?: string
	/** Why the tool isn't available. */
	reason?: string
}

/** Instructions for an agent. The user calls them with a slash and their name. */
export interface CliSkill {
	name: string
	description?: string
	body?: string
	source: 'builtin' | 'user' | 'project'
}
