import { spawn } from 'node:child_process'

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

/** Has the start program chosen this version as the newest? */
export const isChosenAsNewest = launch !== undefined && !launch.failed

export const launchCommand = (): string[] =>
	launch?.command ?? [process.execPath, ...process.execArgv, process.argv[1]!]

/** Starts the app in its newest version, as the last act of this process. */
export function startAgainAtEnd(args: string[], env?: NodeJS.ProcessEnv): void {
	process.once('exit', () => {
		const [program, ...first] = launchCommand()
		const options = { env: { ...process.env, ...env }, detached: true, stdio: 'ignore' } as const
		spawn(program!, [...first, ...args], options).unref()
	})
}

/** Has the start program end: it goes on with an older version when this one ends without a word. */
export const tellLauncher = (): Promise<void> =>
	new Promise((told) => {
		if (launch && process.send) process.send('started', undefined, undefined, () => told())
		else told()
	})
