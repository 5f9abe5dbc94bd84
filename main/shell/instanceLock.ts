import { accessSync, chmodSync, constants, mkdirSync, renameSync, rmSync } from 'node:fs'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import { socketPath } from './socketPath'

/** What a running instance answers to a second start. After `ENDING`, the second one waits for the end of the first. */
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
 * Lets one process run on a data folder. A second one hands its command line to the first and gets `undefined`. If the
 * first is ending, the second waits for the lock. The lock is a listening socket, which closes with its process,
 * however that ends.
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
		// The folder may have existed before, with access for other users.
		chmodSync(dataDir, 0o700)
	} catch {
		// Some file systems have no permissions.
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

/** `undefined` if the text doesn't come from a start of the app. */
function readStart(text: string): Start | undefined {
	try {
		const start = JSON.parse(text)
		return Array.isArray(start.args) ? start : undefined
	} catch {
		return undefined
	}
}

/** Hands the command line to the running instance. Returns its answer, or `undefined` if there is no such instance. */
function handOver(address: string, start: Start): Promise<string | undefined> {
	return new Promise((resolve) => {
		const socket = connect(address, () => socket.write(`${JSON.stringify(start)}\n`))
		socket.once('data', (answer) => resolve(answer.toString()))
		socket.once('error', () => resolve(undefined))
		// Without an answer, the instance has ended meanwhile or is too busy. Both count as `ENDING`.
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
	// If this socket answers, another start has taken the lock meanwhile, so the socket is put back.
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
