/** What the start program tells each version that it starts; later versions read it too. */
export interface Launch {
	/** Starts the app again, in whatever version is the newest then. */
	command: string[]
	/** A newer version that has ended before its window stood. */
	failed?: string
}

export const LAUNCH_VARIABLE = 'VELLORA_LAUNCH'

const launch: Launch | undefined = JSON.parse(process.env[LAUNCH_VARIABLE] || 'null') ?? undefined
// Whatever this app starts isn't started by that program.
delete process.env[LAUNCH_VARIABLE]

export const failedVersion = launch?.failed

export const launchCommand = (): string[] =>
	launch?.command ?? [process.execPath, ...process.execArgv, process.argv[1]!]

/** Has the start program end: it goes on with an older version when this one ends without a word. */
export const tellLauncher = (): Promise<void> =>
	new Promise((told) => {
		if (launch && process.send) process.send('started', undefined, undefined, () => told())
		else told()
	})
