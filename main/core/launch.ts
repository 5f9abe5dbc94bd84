import { spawn } from 'node:child_process'

/**
 * What `launcher.ts` tells the version that it starts. An old launcher may start a much newer version, so these fields
 * stay.
 */
export interface Launch {
	/** Starts the app again, in whatever version is the newest then. */
	command: string[]
	/** A newer version that failed to open its window. */
	failed?: string
}

export const LAUNCH_VARIABLE = 'VELLORA_LAUNCH'

const launch: Launch | undefined = JSON.parse(process.env[LAUNCH_VARIABLE] || 'null') ?? undefined
// Removed, so that programs that this app starts don't inherit it.
delete process.env[LAUNCH_VARIABLE]

export const failedVersion = launch?.failed

/** Whether the launcher has started this version because it is the newest. */
export const isChosenAsNewest = launch !== undefined && !launch.failed

export const launchCommand = (): string[] =>
	launch?.command ?? [process.execPath, ...process.execArgv, process.argv[1]!]

/** Starts the app again when this process exits. An installed app then starts in its newest version. */
export function startAgainAtEnd(args: string[], env?: NodeJS.ProcessEnv): void {
	process.once('exit', () => {
		const [program, ...first] = launchCommand()
		const options = { env: { ...process.env, ...env }, detached: true, stdio: 'ignore' } as const
		spawn(program!, [...first, ...args], options).unref()
	})
}

/**
 * Tells the launcher that this version works, so that the launcher ends. If this process ends without the message, the
 * launcher starts an older version, unless this one has worked before.
 */
export const tellLauncher = (): Promise<void> =>
	new Promise((told) => {
		if (launch && process.send) process.send('started', undefined, undefined, () => told())
		else told()
	})
