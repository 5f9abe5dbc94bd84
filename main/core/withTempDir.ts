import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** On many Linux systems /tmp lies in the memory, which films don't fit into. */
const tempRoot = (): string => (tmpdir() === '/tmp' && existsSync('/var/tmp') ? '/var/tmp' : tmpdir())

/** Runs the task with a new folder that is gone afterwards, whatever the task does. */
export async function withTempDir<Result>(prefix: string, task: (folder: string) => Promise<Result>): Promise<Result> {
	const folder = await mkdtemp(join(tempRoot(), prefix))
	try {
		return await task(folder)
	} finally {
		await rm(folder, { recursive: true, force: true }).catch(() => {})
	}
}
