import { lstat, mkdir, readFile, readlink, realpath, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { basename, dirname, join, relative, resolve, sep } from 'node:path'
import { RpcError } from './acpPeer'

/** The JSON-RPC error code for what an agent isn't allowed to do. */
export const ACCESS_REFUSED = -32000

/** Resolves a path, relative to the folder and with all links followed; `undefined` if it leads out of the folder. */
export async function pathWithin(folder: string, path: string): Promise<string | undefined> {
	const [root, real] = await Promise.all([realPathOf(folder), realPathOf(resolve(folder, withHome(path)))])
	const way = root && real && relative(root, real)
	const leadsOut = way === undefined || way === '..' || way.startsWith(`..${sep}`) || resolve(way) === way
	return leadsOut ? undefined : real
}

const withHome = (path: string): string => (path.startsWith('~/') ? join(homedir(), path.slice(2)) : path)

/** Follows all links, even if the file doesn't exist yet, because writing to a dangling link creates its target. */
async function realPathOf(path: string): Promise<string | undefined> {
	try {
		return await realpath(path)
	} catch (error) {
		const parent = dirname(path)
		if ((error as NodeJS.ErrnoException).code !== 'ENOENT' || parent === path) return undefined
		const folder = await realPathOf(parent)
		if (!folder) return undefined
		const entry = await lstat(path).catch(() => undefined)
		return entry?.isSymbolicLink() ? realPathOf(resolve(folder, await readlink(path))) : join(folder, basename(path))
	}
}

interface FileRequest {
	path: string
	/** The first line to read, counted from 1. `limit` is the number of lines. */
	line?: number | null
	limit?: number | null
	content: string
}

async function allowedPath(folder: string, path: unknown): Promise<string> {
	const allowed = typeof path === 'string' && (await pathWithin(folder, path))
	if (!allowed) throw new RpcError(ACCESS_REFUSED, 'Access denied: path not allowed')
	return allowed
}

/** The methods by which an agent reads and writes text files, but only inside its folder. */
export const fileMethods = (folder: string) => ({
	'fs/read_text_file': async ({ path, line, limit }: FileRequest) => {
		const content = await readFile(await allowedPath(folder, path), 'utf8')
		if (line == null && limit == null) return { content }
		const start = Math.max((line ?? 1) - 1, 0)
		const lines = content.split('\n').slice(start, limit == null ? undefined : start + limit)
		return { content: lines.join('\n') }
	},
	'fs/write_text_file': async ({ path, content }: FileRequest) => {
		const file = await allowedPath(folder, path)
		await mkdir(dirname(file), { recursive: true })
		await writeFile(file, content, 'utf8')
		return {}
	},
})
