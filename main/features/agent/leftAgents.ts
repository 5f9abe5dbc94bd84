import type { ChildProcess } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { setTimeout as pause } from 'node:timers/promises'
import { CachedJson } from '../../core/cachedJson'
import { agentProcessesFile } from '../../core/paths'
import { hasExited, runProgram, signalGroup } from '../../core/programs'

interface KnownProcess {
	pid: number
	/** Ids are used again: this tells it from a later one. */
	startedAt: string
}

const file = new CachedJson<KnownProcess[]>(agentProcessesFile, (stored) => (Array.isArray(stored) ? stored : []))
const change = (change: (known: KnownProcess[]) => KnownProcess[]) => file.change(change).catch(() => {})

/** Notes the agent for as long as it runs: when the app is killed, the next start has to end it. */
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

/** Ends what an app that was killed has left, before any agent starts. */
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

/** Nothing when no such process runs. */
async function startTimeOf(pid: number): Promise<string | undefined> {
	if (process.platform === 'linux') {
		const facts = await readFile(`/proc/${pid}/stat`, 'utf8').catch(() => '')
		// Its name comes before, and may hold anything.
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
