import { join } from 'node:path'
import { parentPort, Worker } from 'node:worker_threads'
import { Failure, type Why, whyOf } from '#shared'
import { appDir } from './appDir'

const IDLE_MS = 60_000

type Answer = { value: unknown } | { error: Why }

interface Asking {
	resolve(value: never): void
	reject(error: Error): void
}

/**
 * Returns a function that sends a question to a worker thread and resolves with the answer. Use this for work that
 * would block the main process. The thread starts with the first question, answers one after another, and ends if a
 * minute after the last question all are answered.
 */
export function askedThread(file: string): <Value>(question: unknown) => Promise<Value> {
	let worker: Worker | undefined
	let idle: NodeJS.Timeout | undefined
	const waiting: Asking[] = []

	function start(): Worker {
		const started = new Worker(join(appDir, 'dist', file))
		started.unref()
		started.on('message', (answer: Answer) => {
			const asking = waiting.shift()
			if ('error' in answer) asking?.reject(new Failure(answer.error))
			else asking?.resolve(answer.value as never)
		})
		const end = (error: Error) => {
			if (worker !== started) return
			worker = undefined
			for (const { reject } of waiting.splice(0)) reject(error)
		}
		started.on('error', end)
		started.on('exit', () => end(new Error(`The thread ${file} has ended`)))
		return started
	}

	function rest(): void {
		if (waiting.length > 0) return
		void worker?.terminate()
		worker = undefined
	}

	return (question) =>
		new Promise((resolve, reject) => {
			worker ??= start()
			waiting.push({ resolve, reject })
			worker.postMessage(question)
			clearTimeout(idle)
			idle = setTimeout(rest, IDLE_MS)
			idle.unref()
		})
}

/** Called in the worker thread. `answer` returns the answer to each question. */
export function answerQuestions<Question>(answer: (question: Question) => unknown): void {
	parentPort?.on('message', (question: Question) => {
		try {
			parentPort?.postMessage({ value: answer(question) })
		} catch (error) {
			parentPort?.postMessage({ error: whyOf(error) })
		}
	})
}
