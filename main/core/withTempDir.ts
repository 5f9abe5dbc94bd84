import { existsSync } from 'node:fs'
import { mkdtemp, readdir, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** On many Linux systems /tmp is in memory, where films may not fit. */
const tempRoot = (): string => (tmpdir() === '/tmp' && existsSync('/var/tmp') ? '/var/tmp' : tmpdir())

/** Runs the task with a new folder, which is deleted afterwards even if the task fails. */
export async function withTempDir<Result>(prefix: string, task: (folder: string) => Promise<Result>): Promise<Result> {
	await removeLeftovers(prefix)
	const folder = await mkdtemp(join(tempRoot(), `${prefix}${process.pid}-`))
	try {
		return await task(folder)
	} finally {
		await remove(folder)
	}
}

const remove = (folder: string) => rm(folder, { recursive: true, force: true }).catch(() => {})

/** Deletes the temporary folders that killed apps have left, because half a film takes gigabytes. */
async function removeLeftovers(prefix: string): Promise<void> {
	const names = await readdir(tempRoot()).catch(() => [])
	const isLeft = (name: string) => name.startsWith(prefix) && hasEnded(Number.parseInt(name.slice(prefix.length), 10))
	await Promise.all(names.filter(isLeft).map((name) => remove(join(tempRoot(), name))))
}

function hasEnded(pid: number): boolean {
	try {
		return pid > 0 && !process.kill(pid, 0)
	} catch (error) {
		return (error as NodeJS.ErrnoException).code === 'ESRCH'
	}
}
