import type { ChildProcess } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { CachedJson } from '../../core/cachedJson'
import { agentProcessesFile } from '../../core/paths'
import { hasExited, runProgram, signalGroup } from '../../core/programs'

interface KnownProcess {
	pid: number
	/** Tells this process from a later one with the same id, because systems reuse ids. */
	startedAt: string
}

const file = new CachedJson<KnownProcess[]>(agentProcessesFile, (stored) => (Array.isArray(stored) ? stored : []))
const change = (change: (known: KnownProcess[]) => KnownProcess[]) => file.change(change).catch(() => {})

/** Stores which process is the agent's while it runs, so that the next start can end it if the app is killed. */
export async function noteAgentProcess(child: ChildProcess): Promise<void> {
	const { pid } = child
	const startedAt = pid && (await startTimeOf(pid))
	if (!startedAt) return
	await change((known) => [...known, { pid, startedAt }])
	const forget = () => void change((known) => known.filter((process) => process.pid !== pid))
	if (hasExited(child)) forget()
	else child.once('exit', forget)
}

let ending: Promise<void> | undefined

/** Ends the agents that a killed app has left running. This happens once, before the first agent starts. */
export const endLeftAgents = (): Promise<void> => {
	ending ??= file.read().then(async (left) => {
		await Promise.all(left.map(endLeft))
		if (left.length > 0) await change((known) => known.filter((process) => !left.includes(process)))
	})
	return ending
}

async function endLeft({ pid, startedAt }: KnownProcess): Promise<void> {
	for (const signal of ['SIGTERM', 'SIGKILL'] as const) {
		if ((await startTimeOf(pid)) !== startedAt) return
		signalGroup(pid, signal)
		for (let waits = 0; waits < 30 && (await startTimeOf(pid)) === startedAt; waits++) await pause(100)
	}
}

/** The start time in the system's own notation; `undefined` if no such process runs. */
async function startTimeOf(pid: number): Promise<string | undefined> {
	if (process.platform === 'linux') {
		const facts = await readFile(`/proc/${pid}/stat`, 'utf8').catch(() => '')
		// The fields are read after the last `)`, because the program's name before it may itself hold spaces and brackets.
		const [, state, ...others] = facts.slice(facts.lastIndexOf(')')).split(' ')
		return state === 'Z' ? undefined : others[18]
	}
	const asking: [string, string[]] =
		process.platform === 'win32'
			? ['powershell', ['-NoProfile', '-Command', `(Get-Process -Id ${pid}).StartTime.Ticks`]]
			: ['ps', ['-o', 'lstart=', '-p', String(pid)]]
	const answer = await runProgram(...asking).catch(() => undefined)
	return answer?.output.trim() || undefined
}
