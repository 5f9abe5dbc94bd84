import { delimiter } from 'node:path'
import { findExecutable } from '../shell'
import { runProgram } from './programs'

export { findExecutable }

const LOGIN_SHELL_TIMEOUT_MS = 5000
/** Start-up files print things too. */
const MARKER = '__VELLORA_PATH__'

let userPath: Promise<string> | undefined

/**
 * The PATH that the user has in a terminal. Started from a desktop icon, the app itself gets one that misses most of
 * what people install.
 */
export function resolveUserPath(): Promise<string> {
	userPath ??= readUserPath()
	return userPath
}

/** Everything that a program needs to run as it would in the user's terminal. */
export const userEnv = async (): Promise<NodeJS.ProcessEnv> => ({ ...process.env, PATH: await resolveUserPath() })

/** The full path of a program that the user has installed. */
export const findUserProgram = async (name: string): Promise<string | undefined> =>
	findExecutable(name, await resolveUserPath())

async function readUserPath(): Promise<string> {
	const ownPath = process.env.PATH ?? ''
	if (process.platform === 'win32') return ownPath
	const shellPath = await readLoginShellPath()
	if (shellPath === undefined) return ownPath
	return [...new Set([shellPath, ownPath].flatMap((path) => path.split(delimiter)))].filter(Boolean).join(delimiter)
}

export async function readLoginShellPath(): Promise<string | undefined> {
	const shell = process.env.SHELL
	if (!shell) return undefined
	const command = `printf "%s" "${MARKER}" "$PATH" "${MARKER}"`
	const signal = AbortSignal.timeout(LOGIN_SHELL_TIMEOUT_MS)
	const result = await runProgram(shell, ['-ilc', command], { signal }).catch(() => undefined)
	const [, path, end] = result?.output.split(MARKER) ?? []
	return end !== undefined && path?.trim() ? path : undefined
}
