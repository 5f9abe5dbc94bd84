import { createHash } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** The limit is 104 bytes on macOS and 108 on Linux, with the final NUL. `removeDeadSocket` appends up to 8 bytes. */
const MAX_SOCKET_PATH = 96

/** The path of a socket in this folder. If that is too long for the system, the socket is in the temporary folder. */
export function socketPath(folder: string, name: string): string {
	const inFolder = join(folder, `${name}.sock`)
	if (Buffer.byteLength(inFolder) < MAX_SOCKET_PATH) return inFolder
	return join(tmpdir(), `${name}-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}.sock`)
}
