import { type ChildProcess, type SpawnOptions, spawn } from 'node:child_process'
import type { Readable } from 'node:stream'
import crossSpawn from 'cross-spawn'
import { Failure, reason } from '#shared'

export interface ProgramOptions extends Pick<SpawnOptions, 'cwd' | 'env'> {
	/** Ends the program when it fires. */
	signal?: AbortSignal
	/** How long the program may take to end after SIGTERM. Without this it is killed at once. */
	patienceMs?: number
}

interface StartOptions extends ProgramOptions {
	stdio: SpawnOptions['stdio']
	/** If the program ends by itself, the programs that it has started are killed too, except on Windows. */
	takesAllAlong?: boolean
}

/** The running programs, each with the function that ends it. */
const running = new Map<ChildProcess, () => void>()
let appEnded: Error | undefined

/**
 * Starts a program in a process group of its own, because it may start others. The whole group is ended when the signal
 * fires, when the app ends, and except on Windows also when the app is killed. The program's `close` event comes soon
 * after its end.
 */
export function startProgram(program: string, args: string[], options: StartOptions): ChildProcess {
	const { signal, patienceMs = 0, takesAllAlong, ...rest } = options
	throwIfEnded(signal)
	// `crossSpawn` is for Windows, where programs installed with npm are scripts, which `spawn` refuses to start.
	const child = crossSpawn(program, args, { ...rest, detached: process.platform !== 'win32', windowsHide: true })
	// A pipe may break when it isn't used any more. Without a listener, that would be an uncaught error.
	for (const part of [child, ...child.stdio]) part?.on('error', () => {})
	const end = () => endProgram(child, patienceMs)
	running.set(child, end)
	endWithKilledApp(child, patienceMs)
	signal?.addEventListener('abort', end)
	if (takesAllAlong) child.once('exit', () => child.pid && signalGroup(child.pid, 'SIGKILL'))
	child.once('exit', () => setTimeout(closePipes, PIPES_STAY_OPEN_MS, child).unref())
	for (const event of ['exit', 'error']) {
		child.once(event, () => {
			running.delete(child)
			signal?.removeEventListener('abort', end)
		})
	}
	return child
}

export interface ProgramResult {
	/** `null` if the program was killed, for example by the system. */
	code: number | null
	output: string
	errorOutput: string
}

interface RunOptions extends ProgramOptions {
	/** Hears whatever the program prints, as it comes. */
	onOutput?(text: string): void
}

/** Runs a program to its end. Rejects if it can't be started, if the signal fires, and if the app closes. */
export async function runProgram(program: string, args: string[], options: RunOptions = {}): Promise<ProgramResult> {
	const { onOutput, ...rest } = options
	const child = startProgram(program, args, { ...rest, stdio: ['ignore', 'pipe', 'pipe'] })
	const [output, errorOutput] = [child.stdout, child.stderr].map((stream) => collect(stream, onOutput))
	const code = await new Promise<number | null>((resolve, reject) => {
		child.once('error', reject)
		child.once('close', resolve)
	})
	throwIfEnded(options.signal)
	return { code, output: output!(), errorOutput: errorOutput!() }
}

/** Ends all programs. None can be started any more. */
export async function endPrograms(): Promise<void> {
	appEnded ??= new Failure(reason('appClosed'))
	const ended = [...running.keys()].map((child) => new Promise((resolve) => child.once('exit', resolve)))
	for (const end of running.values()) end()
	await Promise.all(ended)
}

/**
 * Throws if the signal has fired or the app is closing. Otherwise a program that the app has ended for this reason
 * would seem to have failed.
 */
export function throwIfEnded(signal?: AbortSignal): void {
	signal?.throwIfAborted()
	if (appEnded) throw appEnded
}

/** Ends the program with all that it has started. */
export function endProgram(child: ChildProcess, patienceMs = 0): void {
	const { pid } = child
	if (pid === undefined) return
	const kill = () => signalGroup(pid, 'SIGKILL')
	const killing = setTimeout(kill, patienceMs)
	if (patienceMs > 0) signalGroup(pid, 'SIGTERM')
	child.once('exit', () => {
		clearTimeout(killing)
		// Programs that this one has started may have ignored SIGTERM.
		kill()
	})
}

export const hasExited = ({ exitCode, signalCode }: ChildProcess): boolean => exitCode !== null || signalCode !== null

/**
 * Ends the program even if the app is killed. A shell process waits until its pipe to the app breaks, then ends the
 * program's process group.
 */
function endWithKilledApp(child: ChildProcess, patienceMs: number): void {
	if (child.pid === undefined || process.platform === 'win32') return
	const asking = patienceMs > 0 ? `kill -TERM "-$1"; sleep ${Math.ceil(patienceMs / 1000)}; ` : ''
	const script = `read -r _; ${asking}kill -KILL "-$1"`
	const watcher = spawn('sh', ['-c', script, 'sh', `${child.pid}`], {
		detached: true,
		stdio: ['pipe', 'ignore', 'ignore'],
	})
	for (const part of [watcher, watcher.stdin]) part.on('error', () => {})
	child.once('exit', () => watcher.kill('SIGKILL'))
}

/** Reaches the program and all that it has started. On Windows programs can't be asked to end, only be killed. */
export function signalGroup(pid: number, signal: 'SIGTERM' | 'SIGKILL'): void {
	if (process.platform === 'win32') {
		if (signal === 'SIGTERM') return
		spawn('taskkill', ['/pid', String(pid), '/T', '/F'], { stdio: 'ignore', windowsHide: true }).on('error', () => {})
		return
	}
	try {
		process.kill(-pid, signal)
	} catch {
		// The whole group has ended.
	}
}

/** How long pipes stay open after a program's end. Other programs that it has started could hold them open for ever. */
const PIPES_STAY_OPEN_MS = 500

function closePipes({ stdout, stderr }: ChildProcess): void {
	stdout?.destroy()
	stderr?.destroy()
}

/** At least this much of the output's end is kept. A program that never stops printing must not fill the memory. */
const KEPT_CHARACTERS = 8 << 20

/** Collects the text of a stream. The returned function returns the end of it. */
function collect(stream: Readable | null, onOutput?: (text: string) => void): () => string {
	let text = ''
	stream?.setEncoding('utf8').on('data', (chunk: string) => {
		onOutput?.(chunk)
		text += chunk
		if (text.length > 2 * KEPT_CHARACTERS) text = text.slice(-KEPT_CHARACTERS)
	})
	return () => text
}
