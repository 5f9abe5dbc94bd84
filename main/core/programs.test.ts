/*
 * Runs real `sh`, `sleep` and `true` processes to check how programs end: by a signal, while
 * something holds their pipes open, and together with the app. The scripts write process ids into
 * files in `userDataDir`, which tell the tests what to look for in `/proc`. After `endPrograms` no
 * program can be started in this module any more, so the test that calls it has to stay the last
 * one.
 */
import { once } from 'node:events'
import { existsSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test, vi } from 'vitest'
import { userDataDir } from './paths'
import { endPrograms, runProgram, startProgram } from './programs'

const isRunning = (pid: number) => {
	try {
		// A process that has ended is still listed as a zombie until its parent reads its exit code.
		return !/^State:\s+Z/m.test(readFileSync(`/proc/${pid}/status`, 'utf8'))
	} catch {
		return false
	}
}
const file = (name: string) => join(userDataDir, name)
/**
 * The file may be missing, or still empty because the shell has opened but not filled it. Reading
 * then throws or gives `Number('')`, which is 0, and `waitFor` tries again.
 */
const readPid = (name: string) =>
	vi.waitFor(() => {
		const pid = Number(readFileSync(file(name), 'utf8'))
		expect(pid).toBeGreaterThan(0)
		return pid
	})

afterAll(endPrograms)

test('a cancelled program ends with what it has started, and says why it ended', async () => {
	const cancelling = new AbortController()
	// The inner shell ignores SIGTERM, so it only goes when SIGKILL reaches the whole process
	// group. `wait` keeps the outer shell alive until then.
	const script = `sh -c 'trap "" TERM; while :; do sleep 1; done' & echo $! > "${file('child')}"; wait`
	const run = runProgram('sh', ['-c', script], { signal: cancelling.signal })
	const child = await readPid('child')
	cancelling.abort(new Error('Not wanted any more'))
	await expect(run).rejects.toThrow('Not wanted any more')
	await vi.waitFor(() => expect(isRunning(child)).toBe(false))
	expect(() => startProgram('true', [], { stdio: 'ignore', signal: cancelling.signal })).toThrow('Not wanted any more')
})

test('the outcome comes also when something keeps the pipes open', async () => {
	// `sleep` inherits both pipes and could hold them for 3 seconds. `closePipes` destroys them
	// 500 ms after the shell's exit, so `close` comes earlier, with code 3 and the id of `sleep`
	// as output.
	const result = await runProgram('sh', ['-c', 'sleep 3 & echo $!; echo no >&2; exit 3'])
	expect(result).toMatchObject({ code: 3, errorOutput: 'no\n' })
	process.kill(Number(result.output))
	await expect(runProgram('/no/such/program', [])).rejects.toThrow('ENOENT')
})

test('writing to a program that has gone harms nobody', async () => {
	const child = startProgram('true', [], { stdio: 'pipe' })
	await once(child, 'exit')
	// An error event without a listener would fail this test.
	child.stdin!.write('too late')
	await once(child.stdin!, 'close')
})

test('with the app end all programs: those that may tidy up first do', async () => {
	const script = `trap 'echo done > "${file('tidied')}"; exit' TERM; echo $$ > "${file('patient')}"; while :; do sleep 0.05; done`
	startProgram('sh', ['-c', script], { stdio: 'ignore', patienceMs: 10_000 })
	const cutShort = runProgram('sleep', ['60'])
	// The expectation is attached before `endPrograms` runs, because a rejection that nobody
	// handles yet would be reported as an error of its own.
	const refused = expect(cutShort).rejects.toThrow('The app closed while this job was running')
	const patient = await readPid('patient')
	await endPrograms()
	await refused
	expect(existsSync(file('tidied'))).toBe(true)
	expect(isRunning(patient)).toBe(false)
	await expect(runProgram('true', [])).rejects.toThrow('The app closed')
})
