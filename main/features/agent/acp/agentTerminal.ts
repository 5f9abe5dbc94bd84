import type { ChildProcess } from 'node:child_process'
import { once } from 'node:events'
import { errorText } from '#shared'
import { endProgram, startProgram } from '../../../core/programs'
import type { TerminalPolicy } from './terminalPolicy'

const PATIENCE_MS = 3000

interface TerminalCommand {
	program: string
	args: string[]
	cwd: string
	env: NodeJS.ProcessEnv
	outputByteLimit?: number | null
}

/** How the program ended: with an exit code or, if it was killed, by a signal. The other field is `null`. */
interface ExitStatus {
	exitCode: number | null
	signal: string | null
}

/** A program that runs for an agent. Only the end of its output is kept. */
export class AgentTerminal {
	readonly maxBytes: number
	readonly #child: ChildProcess
	readonly #printed: Buffer[] = []
	#bytes = 0
	#isCut = false
	exit?: ExitStatus
	/** The program was killed because it exceeded the time limit. */
	isLate = false
	readonly ended: Promise<unknown>

	constructor(
		{ program, args, cwd, env, outputByteLimit }: TerminalCommand,
		{ timeoutMs, maxOutputBytes }: TerminalPolicy,
	) {
		this.maxBytes = outputByteLimit && outputByteLimit > 0 ? Math.min(outputByteLimit, maxOutputBytes) : maxOutputBytes
		this.#child = startProgram(program, args, { cwd, env, stdio: ['ignore', 'pipe', 'pipe'], takesAllAlong: true })
		for (const stream of [this.#child.stdout!, this.#child.stderr!]) {
			stream.setEncoding('utf8').on('data', (text: string) => this.#keep(Buffer.from(text)))
		}
		const late = setTimeout(() => {
			this.isLate = true
			this.kill()
		}, timeoutMs)
		late.unref()
		this.ended = once(this.#child, 'close').then(
			([exitCode, signal]) => {
				this.exit = { exitCode, signal }
			},
			(error) => {
				// 127 is the exit code that shells give for a command that can't be started.
				this.exit = { exitCode: 127, signal: null }
				this.#keep(Buffer.from(errorText(error)))
			},
		)
		void this.ended.then(() => clearTimeout(late))
	}

	#keep(text: Buffer): void {
		this.#printed.push(text)
		this.#bytes += text.length
		while (this.#bytes - this.#printed[0]!.length >= this.maxBytes) {
			this.#bytes -= this.#printed.shift()!.length
			this.#isCut = true
		}
	}

	/** Returns the end of the output, at most `limit` bytes, without a character that the limit would split. */
	read(limit = this.maxBytes): { output: string; truncated: boolean } {
		const kept = Buffer.concat(this.#printed)
		let start = Math.max(kept.length - Math.min(limit, this.maxBytes), 0)
		while (start > 0 && isInsideCharacter(kept[start])) start++
		return { output: kept.toString('utf8', start), truncated: this.#isCut || start > 0 }
	}

	kill(): void {
		if (!this.exit) endProgram(this.#child)
	}

	/** Like `kill`, but gives the program a few seconds to end by itself. */
	end(): void {
		if (!this.exit) endProgram(this.#child, PATIENCE_MS)
	}
}

const isInsideCharacter = (byte = 0): boolean => (byte & 0xc0) === 0x80
