import type { ChildProcess } from 'node:child_process'
import { Failure, reason } from '#shared'
import { endProgram, hasExited, startProgram } from '../../../core/programs'
import { findUserProgram, userEnv } from '../../../core/userPath'
import type { AgentCliSpec } from '../cliRegistry'
import { endLeftAgents, noteAgentProcess } from '../leftAgents'

/** With these, Claude Code takes itself for a part of the one that the app was started from. */
const STRIPPED_AGENT_ENV = ['CLAUDECODE', 'CLAUDE_CODE_ENTRYPOINT', 'CLAUDE_CODE_SSE_PORT']

/**
 * Windows looks for programs in the folder in which they are started, before the PATH. What an agent writes there must
 * not run in place of the agent, or of the `node` that most of them are started with.
 */
const ONLY_FROM_PATH = process.platform === 'win32' && { NoDefaultCurrentDirectoryInExePath: '1' }

/** Killed at once, an agent may forget what was said last. */
const PATIENCE_MS = 3000
const KEPT_CHARACTERS = 8000

/** An agent's program, with whatever that starts. */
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

	/** The last of what it has complained of. */
	complaint(length: number): string {
		return this.#printed.trim().slice(-length)
	}

	/** Resolves when it has ended, with all that it has started. */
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
