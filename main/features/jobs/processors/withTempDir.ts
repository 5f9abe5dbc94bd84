import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** Runs the task with a new folder that is gone afterwards, whatever the task does. */
export async function withTempDir<Result>(prefix: string, task: (folder: string) => Promise<Result>): Promise<Result> {
	const folder = await mkdtemp(join(tmpdir(), prefix))
	try {
		return await task(folder)
	} finally {
		await rm(folder, { recursive: true, force: true }).catch(() => {})
	}
}
