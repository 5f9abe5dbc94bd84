import { newUuid } from '#shared'
import { findUserProgram, userEnv } from '../../../core/userPath'
import { RpcError } from './acpPeer'
import { AgentTerminal } from './agentTerminal'
import { ACCESS_REFUSED, pathWithin } from './fileAccess'
import { filterTerminalEnv, refuseCommand, TERMINAL_POLICY } from './terminalPolicy'

interface CreateRequest {
	command: string
	args?: string[] | null
	env?: { name: string; value: string }[] | null
	cwd?: string | null
	outputByteLimit?: number | null
}

interface TerminalRequest {
	terminalId: string
	outputByteLimit?: number
	timeoutMs?: number
}

/** The terminals of one session. Agents can only run media programs there, which start in the agent's folder. */
export function terminalMethods(folder: string, policy = TERMINAL_POLICY) {
	const terminals = new Map<string, AgentTerminal>()
	const terminalOf = (id: string, code: number, refusal = 'Terminal not found'): AgentTerminal => {
		const terminal = terminals.get(id)
		if (!terminal) throw new RpcError(code, refusal)
		return terminal
	}

	return {
		releaseAll(): void {
			for (const terminal of terminals.values()) terminal.end()
			terminals.clear()
		},

		methods: {
			'terminal/create': async ({ command, args, env, cwd, outputByteLimit }: CreateRequest) => {
				const place = await pathWithin(folder, cwd ?? folder)
				if (!place) throw new RpcError(ACCESS_REFUSED, 'Access denied: cwd not in allowed directories')
				const requested = Object.fromEntries((env ?? []).map(({ name, value }) => [name, value]))
				const filtered = filterTerminalEnv(requested, await userEnv())
				const program = await findUserProgram(String(command).trim())
				// Checked after the last `await`, because several terminals may be requested at the same time.
				const refusal =
					terminals.size >= policy.maxTerminals
						? `Refused: at most ${policy.maxTerminals} terminals may run at once. Release one first.`
						: refuseCommand(command, policy)
				if (refusal) throw new RpcError(ACCESS_REFUSED, refusal)
				// A program that isn't found must not be run by its bare name, because Windows would look for it in the agent's
				// folder first.
				if (!program) throw new RpcError(ACCESS_REFUSED, `Refused: "${command.trim()}" is not installed.`)
				const run = { program, args: args ?? [], cwd: place, env: filtered, outputByteLimit }
				const terminalId = newUuid()
				terminals.set(terminalId, new AgentTerminal(run, policy))
				return { terminalId }
			},

			'terminal/output': ({ terminalId, outputByteLimit }: TerminalRequest) => {
				const terminal = terminalOf(terminalId, -32004)
				const { exit } = terminal
				return { ...terminal.read(outputByteLimit), completed: exit !== undefined, exitStatus: exit ?? null }
			},

			'terminal/wait_for_exit': async ({ terminalId, timeoutMs }: TerminalRequest) => {
				const refusal = 'Terminal wait timed out or not found'
				const terminal = terminalOf(terminalId, -32006, refusal)
				// Without `timeoutMs` the wait lasts until the program ends, which has a time limit of its own.
				const late = timeoutMs && new Promise((resolve) => setTimeout(resolve, timeoutMs).unref())
				await Promise.race([terminal.ended, late || terminal.ended])
				if (!terminal.exit) throw new RpcError(-32006, refusal)
				if (!terminal.isLate) return terminal.exit
				const message = `Terminal exceeded the ${policy.timeoutMs} ms limit and was killed.`
				return { ...terminal.exit, timedOut: true, message }
			},

			/** Ends the program. Unlike after `terminal/release`, its output can still be read. */
			'terminal/kill': ({ terminalId }: TerminalRequest) => {
				terminalOf(terminalId, -32007).kill()
				return {}
			},

			'terminal/release': ({ terminalId }: TerminalRequest) => {
				terminalOf(terminalId, -32005).end()
				terminals.delete(terminalId)
				return {}
			},
		},
	}
}
