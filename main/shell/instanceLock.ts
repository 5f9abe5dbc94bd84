import { accessSync, chmodSync, constants, mkdirSync, renameSync, rmSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { socketPath } from './socketPath'

/** The answers of a running instance to a second start; the one that is ending leaves its place soon. */
const [TAKEN, ENDING] = ['taken', 'ending']
const PATIENCE_MS = 40_000

interface Start {
	args: string[]
	/** Can its windows be seen? */
	hasDisplay: boolean
}

/** False: this instance is ending and can't take the command line. */
type SecondStart = (start: Start) => boolean

export interface InstanceLock {
	release(): void
}

/**
 * Lets one process run on a data folder. A second one hands its command line to the first and gets nothing.
 * The lock is a listening socket: it dies with its process, however that ends.
 */
export async function takeInstanceLock(
	dataDir: string,
	start: Start,
	onSecondStart: SecondStart,
): Promise<InstanceLock | undefined> {
	openDataDir(dataDir)
	const address = addressOf(dataDir)
	const giveUpAt = performance.now() + PATIENCE_MS
	while (performance.now() < giveUpAt) {
		const server = await listen(address, onSecondStart)
		if (server) return { release: () => server.close() }
		const answer = await handOver(address, start)
		if (answer === TAKEN) return undefined
		if (answer === ENDING) await pause(100)
		else if (process.platform !== 'win32') await removeDeadSocket(address)
	}
	throw new Error(`The app that runs already does not answer at ${address}\n\n已在运行的应用没有响应。`)
}

function openDataDir(dataDir: string): void {
	try {
		mkdirSync(dataDir, { recursive: true, mode: 0o700 })
		accessSync(dataDir, constants.W_OK)
	} catch (error) {
		const { code } = error as NodeJS.ErrnoException
		throw new Error(`Nothing can be stored in ${dataDir} (${code})\n\n无法在这个文件夹中存储数据。`, { cause: error })
	}
	try {
		// It may have stood there before, open to others.
		chmodSync(dataDir, 0o700)
	} catch {
		// Not every file system can keep others out.
	}
}

function addressOf(dataDir: string): string {
	if (process.platform === 'win32') return `\\\\.\\pipe\\${dataDir.replace(/[\\/:]/g, '-')}`
	return socketPath(dataDir, 'instance')
}

function listen(address: string, onSecondStart: SecondStart): Promise<Server | undefined> {
	return new Promise((resolve, reject) => {
		const server = createServer((socket) => receive(socket, onSecondStart))
		server.once('error', (error: NodeJS.ErrnoException) =>
			error.code === 'EADDRINUSE' ? resolve(undefined) : reject(error),
		)
		server.listen(address, () => resolve(server))
		server.unref()
	})
}

function receive(socket: Socket, onSecondStart: SecondStart): void {
	let text = ''
	socket.setEncoding('utf8')
	socket.on('error', () => {})
	socket.on('data', (chunk) => {
		text += chunk
		if (!text.endsWith('\n')) return
		const start = readStart(text)
		if (start) socket.end(onSecondStart(start) ? TAKEN : ENDING)
		else socket.destroy()
	})
}

/** Nothing when it was no start of the app that wrote. */
function readStart(text: string): Start | undefined {
	try {
		const start = JSON.parse(text)
		return Array.isArray(start.args) ? start : undefined
	} catch {
		return undefined
	}
}

/** What the running instance says to the command line; nothing when there is none. */
function handOver(address: string, start: Start): Promise<string | undefined> {
	return new Promise((resolve) => {
		const socket = connect(address, () => socket.write(`${JSON.stringify(start)}\n`))
		socket.once('data', (answer) => resolve(answer.toString()))
		socket.once('error', () => resolve(undefined))
		// It ended while it was asked, or is too busy to answer.
		socket.setTimeout(PATIENCE_MS, () => socket.destroy())
		socket.once('close', () => resolve(ENDING))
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
