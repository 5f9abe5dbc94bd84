import { createHash } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** macOS takes 104 bytes with the end mark, Linux 108; a dead socket gets up to 8 more when it is put aside. */
const MAX_SOCKET_PATH = 96

/** Where a socket of that name lies for this folder: in it, unless its path is so long that it would be cut. */
export function socketPath(folder: string, name: string): string {
	const inFolder = join(folder, `${name}.sock`)
	if (Buffer.byteLength(inFolder) < MAX_SOCKET_PATH) return inFolder
	return join(tmpdir(), `${name}-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}.sock`)
}
