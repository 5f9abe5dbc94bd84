import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { readFileSync, writeFileSync } from 'node:fs'
import { expect, test, vi } from 'vitest'
import { agentProcessesFile } from '../../core/paths'
import { noteAgentProcess } from './leftAgents'

const startProcess = () => spawn('sleep', ['60'], { detached: true, stdio: 'ignore' })
const noted = () => JSON.parse(readFileSync(agentProcessesFile, 'utf8')) as { pid: number; startedAt: string }[]

test('agents that a killed app has left end with the next start, and nothing else does', async () => {
	const [left, other] = [startProcess(), startProcess()]
	await Promise.all([left, other].map(noteAgentProcess))
	// The start time of this process is changed, as if its id had belonged to an agent before.
	writeFileSync(
		agentProcessesFile,
		JSON.stringify(noted().map((known) => (known.pid === other.pid ? { ...known, startedAt: '1' } : known))),
	)
	// From here on, the first run of the app must not notice that the processes end.
	for (const child of [left, other]) child.removeAllListeners('exit')
	vi.resetModules()
	const nextRun = await import('./leftAgents')
	const ended = once(left, 'exit')
	await nextRun.endLeftAgents()
	expect(await ended).toEqual([null, 'SIGTERM'])
	expect(other.exitCode).toBeNull()
	expect(noted()).toEqual([])
	other.kill()
})
