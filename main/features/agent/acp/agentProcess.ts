import type { ChildProcess } from 'node:child_process'
import { endProgram, hasExited, startProgram } from '../../../core/programs'
import { userEnv } from '../../../core/userPath'
import type { AgentCliSpec } from '../cliRegistry'
import { endLeftAgents, noteAgentProcess } from '../leftAgents'

/** With these, Claude Code takes itself for a part of the one that the app was started from. */
const STRIPPED_AGENT_ENV = ['CLAUDECODE', 'CLAUDE_CODE_ENTRYPOINT', 'CLAUDE_CODE_SSE_PORT']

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
		const env = { ...(await userEnv()), ...added }
		for (const name of STRIPPED_AGENT_ENV) delete env[name]
		const options = { cwd, env, stdio: 'pipe', patienceMs: PATIENCE_MS, takesAllAlong: true } as const
		return new AgentProcess(startProgram(bin, args, options))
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
