import { appendFile, mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import * as z from 'zod'
import { toJsonText } from '../../../../core/jsonFile'
import { DEFAULT_JOB_BUDGET } from './budget'

const NonEmpty = z.string().min(1)
const Facts = z.record(z.string(), z.unknown())

const AcceptanceItem = z.object({
	kind: z.enum(['durationSec', 'width', 'height', 'hasAudio', 'artifactExists']),
	value: z.union([z.number(), z.boolean()]).optional(),
	/** What the agent is told if the condition isn't met. */
	note: z.string().max(200).optional(),
})
export type AcceptanceItem = z.infer<typeof AcceptanceItem>

/** What an agent is to do, and when it is done. */
export interface TaskDoc {
	id: string
	createdAt: string
	goal: string
	kind: 'video' | 'image' | 'audio' | 'mixed'
	inputs: { assetUrl: string; probe?: Record<string, unknown> }[]
	acceptance: AcceptanceItem[]
	budget: typeof DEFAULT_JOB_BUDGET
}

export const ResultDoc = z.object({
	status: z.enum(['done', 'failed']),
	artifacts: z.array(
		z.object({
			assetUrl: NonEmpty,
			kind: z.enum(['video', 'image', 'audio']),
			probe: Facts.optional().describe('What the probe tool said of it.'),
		}),
	),
	notes: z.string().max(2000).optional().describe('For the user, at most 2000 characters.'),
})
export type ResultDoc = z.infer<typeof ResultDoc>

/** The task of a session, as its tools see it. */
export interface TaskContext {
	doc: TaskDoc
	onSubmit(result: ResultDoc): Promise<void>
}

/** The task of a chat. Its text is general, because the user tells the agent in the chat what to do. */
export const newTaskDoc = (id: string): TaskDoc => ({
	id,
	createdAt: new Date().toISOString(),
	goal: 'the task described in the chat',
	kind: 'video',
	inputs: [],
	acceptance: [{ kind: 'artifactExists' }],
	budget: DEFAULT_JOB_BUDGET,
})

/** The files about a task, in the agent's folder. Only the agent needs them, so a failed write is ignored. */
export class TaskFolder {
	readonly #folder: string

	constructor(cwd: string, taskId: string) {
		this.#folder = join(cwd, 'jobs', taskId)
	}

	writeTask = (doc: TaskDoc): Promise<void> => this.#write((path) => writeFile(path, toJsonText(doc)), 'job.json')
	writeResult = (doc: ResultDoc): Promise<void> =>
		this.#write((path) => writeFile(path, toJsonText(doc)), 'result.json')
	/** Adds a line about a tool call. */
	appendTrace = (line: object): Promise<void> =>
		this.#write((path) => appendFile(path, `${JSON.stringify(line)}\n`), 'trace.jsonl')

	async #write(write: (path: string) => Promise<void>, name: string): Promise<void> {
		await mkdir(this.#folder, { recursive: true })
			.then(() => write(join(this.#folder, name)))
			.catch(() => {})
	}
}
