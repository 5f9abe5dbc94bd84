import { delimiter } from 'node:path'
import { findExecutable } from '../shell'
import { runProgram } from './programs'

export { findExecutable }

const LOGIN_SHELL_TIMEOUT_MS = 5000
/** Printed before and after the JSON, because the shell's start-up files may print other text. */
const MARKER = '__VELLORA_ENV__'
/** Variables that describe the shell process itself, so they aren't copied. `PATH` is merged instead. */
const SHELL_OWN = ['PATH', 'PWD', 'OLDPWD', 'SHLVL', '_']

let reading: Promise<NodeJS.ProcessEnv> | undefined

/**
 * The environment variables of this process, completed by those of the user's login shell. An app that was started from
 * a desktop icon lacks what the shell's start-up files set, such as keys and folders in `PATH`.
 */
export function userEnv(): Promise<NodeJS.ProcessEnv> {
	reading ??= readUserEnv()
	return reading
}

/** Makes the next `userEnv` ask the shell again, because the user may have installed programs since. */
export const forgetUserEnv = (): void => {
	reading = undefined
}

export const resolveUserPath = async (): Promise<string> => (await userEnv()).PATH ?? ''

/** The full path of a program that the user has installed. */
export const findUserProgram = async (name: string): Promise<string | undefined> =>
	findExecutable(name, await resolveUserPath())

async function readUserEnv(): Promise<NodeJS.ProcessEnv> {
	const shellEnv = process.platform === 'win32' ? undefined : await readLoginShellEnv()
	// Windows calls the variable `Path`. Only `process.env` itself finds it as `PATH` too, so a copy needs both names.
	if (!shellEnv?.PATH?.trim()) return { ...process.env, PATH: process.env.PATH }
	const folders = [shellEnv.PATH, process.env.PATH ?? ''].flatMap((path) => path.split(delimiter)).filter(Boolean)
	const added = Object.entries(shellEnv).filter(([name]) => !SHELL_OWN.includes(name))
	return { ...Object.fromEntries(added), ...process.env, PATH: [...new Set(folders)].join(delimiter) }
}

async function readLoginShellEnv(): Promise<NodeJS.ProcessEnv | undefined> {
	const shell = process.env.SHELL
	if (!shell) return undefined
	const node = process.execPath.replaceAll("'", `'\\''`)
	const command = `'${node}' -p '"${MARKER}" + JSON.stringify(process.env) + "${MARKER}"'`
	const signal = AbortSignal.timeout(LOGIN_SHELL_TIMEOUT_MS)
	try {
		const { output } = await runProgram(shell, ['-ilc', command], { signal })
		return JSON.parse(output.split(MARKER)[1] ?? '')
	} catch {
		return undefined
	}
}
