import { createHash } from 'node:crypto'
import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/** macOS takes 104 bytes with the end mark, Linux 108. */
const MAX_SOCKET_PATH = 100

export interface InstanceLock {
	release(): void
}

/**
 * Lets one process run on a data folder. A second one hands its command line to the first and gets nothing.
 * The lock is a listening socket: it dies with its process, however that ends.
 */
export async function takeInstanceLock(
	dataDir: string,
	args: string[],
	onSecondStart: (args: string[]) => void,
): Promise<InstanceLock | undefined> {
	mkdirSync(dataDir, { recursive: true, mode: 0o700 })
	const address = addressOf(dataDir)
	for (let attempt = 0; attempt < 5; attempt++) {
		const server = await listen(address, onSecondStart)
		if (server) return { release: () => server.close() }
		if (await handOver(address, args)) return undefined
		if (process.platform !== 'win32') await removeDeadSocket(address)
	}
	throw new Error(`The lock at ${address} can be neither taken nor reached`)
}

function addressOf(dataDir: string): string {
	if (process.platform === 'win32') return `\\\\.\\pipe\\${dataDir.replace(/[\\/:]/g, '-')}`
	const inDataDir = join(dataDir, 'instance.sock')
	if (inDataDir.length < MAX_SOCKET_PATH) return inDataDir
	return join(tmpdir(), `instance-${createHash('sha256').update(dataDir).digest('hex').slice(0, 32)}.sock`)
}

function listen(address: string, onSecondStart: (args: string[]) => void): Promise<Server | undefined> {
	return new Promise((resolve, reject) => {
		const server = createServer((socket) => receive(socket, onSecondStart))
		server.once('error', (error: NodeJS.ErrnoException) =>
			error.code === 'EADDRINUSE' ? resolve(undefined) : reject(error),
		)
		server.listen(address, () => resolve(server))
		server.unref()
	})
}

function receive(socket: Socket, onSecondStart: (args: string[]) => void): void {
	let text = ''
	socket.setEncoding('utf8')
	socket.on('error', () => {})
	socket.on('data', (chunk) => {
		text += chunk
		if (!text.endsWith('\n')) return
		socket.end('ok')
		onSecondStart(JSON.parse(text))
	})
}

/** True once the running instance has taken the command line. */
function handOver(address: string, args: string[]): Promise<boolean> {
	return new Promise((resolve) => {
		const socket = connect(address, () => socket.write(`${JSON.stringify(args)}\n`))
		socket.once('data', () => resolve(true))
		socket.once('error', () => resolve(false))
		socket.once('close', () => resolve(false))
	})
}

async function removeDeadSocket(address: string): Promise<void> {
	const aside = `${address}.${process.pid}`
	try {
		renameSync(address, aside)
	} catch {
		return // someone else has removed it
	}
	// Another start may have taken the lock since we asked: then this is its living socket, and goes back.
	if (await answers(aside)) renameSync(aside, address)
	else rmSync(aside, { force: true })
}

function answers(address: string): Promise<boolean> {
	return new Promise((resolve) => {
		const socket = connect(address, () => {
			socket.destroy()
			resolve(true)
		})
		socket.once('error', () => resolve(false))
	})
}
