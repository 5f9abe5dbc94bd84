import type { ChildProcess } from 'node:child_process'
import { Failure, reason } from '#shared'
import { endProgram, hasExited, startProgram } from '../../../core/programs'
import { findUserProgram, userEnv } from '../../../core/userPath'
import type { AgentCliSpec } from '../cliRegistry'
import { endLeftAgents, noteAgentProcess } from '../leftAgents'

/**
 * Variables that are set if Claude Code has started the app. Agents don't get them, because a Claude Code among them
 * would take itself for a part of the first one.
 */
const STRIPPED_AGENT_ENV = ['CLAUDECODE', 'CLAUDE_CODE_ENTRYPOINT', 'CLAUDE_CODE_SSE_PORT']

/**
 * Keeps Windows from looking for programs in the current folder before the PATH. Otherwise a file that an agent writes
 * there could run in place of the agent, or of the `node` that most agents are started with.
 */
const ONLY_FROM_PATH = process.platform === 'win32' && { NoDefaultCurrentDirectoryInExePath: '1' }

/** How long an agent may take to end by itself. If it were killed at once, it might forget what was said last. */
const PATIENCE_MS = 3000
const KEPT_CHARACTERS = 8000

/** The process of an agent, with the programs that it starts. */
export class AgentProcess {
	#printed = ''
	#ending?: Promise<void>

	private constructor(readonly child: ChildProcess) {
		child.stderr?.setEncoding('utf8').on('data', (text: string) => {
			this.#printed = (this.#printed + text).slice(-KEPT_CHARACTERS)
		})
		void noteAgentProcess(child)
	}

	static async start({ bin, args }: AgentCliSpec, cwd: string, added: Record<string, string>): Promise<AgentProcess> {
		await endLeftAgents()
		const program = await findUserProgram(bin)
		if (!program) throw new Failure(reason('cliNotOnPath', { bin }))
		const env: NodeJS.ProcessEnv = { ...(await userEnv()), ...ONLY_FROM_PATH, ...added }
		for (const name of STRIPPED_AGENT_ENV) delete env[name]
		const options = { cwd, env, stdio: 'pipe', patienceMs: PATIENCE_MS, takesAllAlong: true } as const
		return new AgentProcess(startProgram(program, args, options))
	}

	/** The end of what the agent has printed to its standard error. */
	complaint(length: number): string {
		return this.#printed.trim().slice(-length)
	}

	/** Ends the agent and the programs that it has started. Resolves once the agent has ended. */
	end(): Promise<void> {
		this.#ending ??= this.#end()
		return this.#ending
	}

	async #end(): Promise<void> {
		const { child } = this
		if (child.pid === undefined || hasExited(child)) return
		const ended = new Promise((resolve) => child.once('exit', resolve))
		child.stdin?.end()
		endProgram(child, PATIENCE_MS)
		await ended
	}
}
