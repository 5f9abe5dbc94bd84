import { Subject } from 'rxjs'
import {
	type Board,
	type ChainSlot,
	errorText,
	type JobRecord,
	type ModelRef,
	pendingAssetUrl,
	reason,
	reasonText,
} from '#shared'
import { queueFileTask } from '../../../core/fileQueue'
import { toJsonText } from '../../../core/jsonFile'
import { readJsonList } from '../../../core/jsonList'
import { replaceFileInTheEnd } from '../../../core/keptWrites'
import { agentChainsFile } from '../../../core/paths'
import { onCanvasRemoved } from '../../canvas/projects'
import { readBoardFile } from '../../canvas/store'
import type { EnqueueRequest } from '../createJobEngine'
import { jobEngine } from '../jobEngine'
import { filledText, type JobInput, textsOf } from '../jobInput'
import { jobStore } from '../jobStore'
import { storyboardDesk } from '../storyboardDesk'
import { type FilledSlot, fillSlots, wordsInstead } from './chainInput'

/** A generation that waits for others. */
export interface ChainDraft {
	/** The node that will generate. */
	nodeId: string
	jobType: string
	/** Complete but for what the others make. */
	input: JobInput
	slots: ChainSlot[]
	targetLabel: string
	/** The job that it will be: others may wait for that. */
	jobId: string
	/** The provider and the model whose price the user has seen. Orders of earlier releases have none. */
	maker?: ModelRef
}

export interface PendingChain extends Omit<ChainDraft, 'nodeId'> {
	/** None for the film of a storyboard's shot. */
	nodeId?: string
	/** The agent's plan that it belongs to; nothing for what people have ordered. */
	planId?: string
	/** Nothing when no board on disk has the node. */
	canvasId?: string
	sessionId?: string
	/** Of the job, where no agent has planned it. */
	origin?: string
	createdAt: number
	/** The plan has come to its board: what isn't there any more was deleted. */
	isPlaced?: true
}

interface ChainOptions {
	file: string
	loadJob(jobId: string): Promise<JobRecord | undefined>
	enqueue(request: EnqueueRequest): Promise<unknown>
	/** Leaves a job that has failed, so that its node stops waiting. */
	giveUp(request: EnqueueRequest, failure: string): Promise<unknown>
	readBoard(canvasId: string): Promise<Board | null>
	/** With what the shot of a batch's order can begin by now, but for the frame that is drawn anew. */
	frameOf(input: JobInput): Promise<string | undefined>
}

/** Generations that wait for others. They survive a restart, and each begins when all that it waits for is there. */
export class PendingChains {
	#chains: PendingChain[] = []
	readonly #ending = new Map<PendingChain, Promise<void>>()
	#nextWrite?: Promise<void>

	/** Each chain ends once: its job has begun, or a failure says why there will be none. */
	readonly ended = new Subject<{ chain: PendingChain; failure?: string }>()

	constructor(readonly options: ChainOptions) {}

	/** Resolves when they are stored; those that wait for nothing any more begin by themselves. */
	async add(chains: PendingChain[]): Promise<void> {
		if (chains.length === 0) return
		this.#chains.push(...chains)
		await this.#write()
		for (const chain of chains) void this.#advance(chain)
	}

	/** A job has ended: what waits for it may begin, or never will. */
	async onJobSettled(job: JobRecord): Promise<void> {
		const waiting = this.#chains.filter(({ slots }) => slots.some(({ waitJobId }) => waitJobId === job.id))
		await Promise.all(waiting.map((chain) => this.#goOn(chain)))
	}

	/** The jobs that generations wait for. Some may have ended, and are needed until the others have too. */
	sources(): string[] {
		return this.#chains.flatMap(({ slots }) => slots.map(({ waitJobId }) => waitJobId))
	}

	/** For people who don't want it any more. What is just beginning is a job once this has resolved. */
	async cancel(isMeant: (chain: PendingChain) => boolean): Promise<void> {
		await Promise.all(this.#chains.filter(isMeant).map((chain) => this.#end(chain, reasonText('cancelled'))))
	}

	/** A plan has come to its board. */
	async place(planId: string): Promise<void> {
		const placed = this.#chains.filter((chain) => chain.planId === planId)
		for (const chain of placed) chain.isPlaced = true
		if (placed.length > 0) await this.#write()
	}

	/** The job that a chain will be, as one that waits for its turn. */
	laterJob(jobId: string): JobRecord | undefined {
		return this.laterJobs((chain) => chain.jobId === jobId)[0]
	}

	/** The same for many, the newest first. */
	laterJobs(isMeant: (chain: PendingChain) => boolean): JobRecord[] {
		return this.#chains
			.filter(isMeant)
			.map((chain) => {
				const { jobId: id, maker, ...request } = requestOf(chain)
				const known = { ...request, providerId: maker?.providerId, modelId: maker?.modelId }
				return { id, ...known, createdAt: chain.createdAt, status: 'queued' as const, progress: 0, attempts: 0 }
			})
			.reverse()
	}

	/** Takes up what an earlier run of the app has left. Call it before its jobs go on. */
	async recover(): Promise<void> {
		const { file, loadJob } = this.options
		const left = (await readJsonList(file)) as PendingChain[]
		const known = await Promise.all(left.map(({ jobId }) => loadJob(jobId)))
		this.#chains = left.filter((_, index) => !known[index])
		if (left.length > this.#chains.length) await this.#write()
	}

	/** Ends all chains, and leaves a failed job for each. */
	async giveUpAll(failure: string): Promise<void> {
		const left = this.#chains
		this.#chains = []
		await Promise.all(left.map((chain) => this.options.giveUp(requestOf(chain), failure)))
		await this.#write()
		for (const chain of left) this.ended.next({ chain, failure })
	}

	/** Begins those whose sources were done before the app closed. Call it once jobs can be ordered. */
	async goOn(): Promise<void> {
		await Promise.all(this.#chains.map((chain) => this.#goOn(chain)))
	}

	/** Will the node begin by itself? */
	isWaiting(nodeId: string): boolean {
		return this.#chains.some((chain) => chain.nodeId === nodeId)
	}

	/** It will be the job of another chain. */
	#isPending(jobId: string): boolean {
		return this.#chains.some((chain) => chain.jobId === jobId)
	}

	/** Nobody pays for what was deleted meanwhile, or was to be made from that. */
	async #goOn(chain: PendingChain): Promise<void> {
		const { planId, canvasId, nodeId, slots, targetLabel: label, isPlaced = planId === undefined } = chain
		const board = isPlaced && canvasId !== undefined ? await this.options.readBoard(canvasId) : null
		const isGone = (id: string | undefined) => id !== undefined && board?.nodes.some((node) => node.id === id) === false
		if (isGone(nodeId)) return this.#end(chain, reasonText('cancelled'))
		for (const { waitJobId } of slots) {
			const source = await this.options.loadJob(waitJobId)
			if (isGone(source?.nodeId)) return this.#end(chain, reasonText('chainSourceDeleted', { label }))
		}
		await this.#advance(chain)
	}

	/** Begins the chain, ends it, or leaves it waiting. */
	async #advance(chain: PendingChain): Promise<void> {
		const filled: FilledSlot[] = []
		let { input } = chain
		for (const { waitJobId, ...slot } of chain.slots) {
			const job = await this.options.loadJob(waitJobId)
			// Films of earlier releases have no `briefs`, so those of their first picture count.
			if (chain.origin === 'storyboard') input = { briefs: job?.input.briefs, ...input }
			const hasFailed = job?.status === 'failed'
			const url = hasFailed ? await this.#frameInstead({ ...chain, input }, job) : job && jobAssetUrl(job)
			const gaps = { label: chain.targetLabel, job: waitJobId }
			if (hasFailed && !url) {
				const worded = wordsInstead(input, job)
				if (worded) return this.#end(chain, undefined, worded)
				const cause = job.error || reason('noReason')
				return this.#end(chain, reasonText('chainUpstreamFailed', { ...gaps, cause }))
			}
			if (url) filled.push({ ...slot, url })
			else if (job ? job.status !== 'completed' : this.#isPending(waitJobId)) return
			else return this.#end(chain, reasonText('chainUpstreamEmpty', gaps))
		}
		await this.#end(chain, undefined, fillSlots(chain.jobType, input, filled))
	}

	/** People may have put a first frame there themselves. The one that the picture was to replace is none. */
	async #frameInstead({ origin, input }: PendingChain, picture: JobRecord): Promise<string | undefined> {
		return origin === 'storyboard' ? this.options.frameOf({ ...input, redrawn: picture.input.redrawn }) : undefined
	}

	async #end(chain: PendingChain, failure?: string, input?: JobInput): Promise<void> {
		if (!this.#chains.includes(chain)) return
		const ending = this.#ending.get(chain) ?? this.#carryOut(chain, failure, input)
		this.#ending.set(chain, ending)
		await ending
		this.#ending.delete(chain)
	}

	/** Its job is there before the chain goes: a killed app must not leave a node waiting for ever. */
	async #carryOut(chain: PendingChain, failure?: string, input?: JobInput): Promise<void> {
		const request = { ...requestOf(chain), ...(input && { input }) }
		const { enqueue, giveUp } = this.options
		// A shot tells why it has no first frame. Of its film nothing was ordered.
		const isTold = failure !== undefined && chain.origin === 'storyboard'
		try {
			if (failure === undefined) await enqueue(request)
		} catch (error) {
			failure = errorText(error)
		}
		if (failure !== undefined && !isTold)
			await giveUp(request, failure).catch((error) => console.error('[pending-chains]', error))
		this.#chains = this.#chains.filter((one) => one !== chain)
		await this.#write()
		this.ended.next({ chain, failure })
	}

	/** What the disk doesn't take is written later. Hundreds may end at once: one write is for all that have by then. */
	#write(): Promise<void> {
		const { file } = this.options
		this.#nextWrite ??= queueFileTask(file, () => {
			this.#nextWrite = undefined
			return replaceFileInTheEnd(file, toJsonText(this.#chains))
		}).catch(() => {})
		return this.#nextWrite
	}
}

/** Without its sources it must not be ordered: their places stay marked. */
export function requestOf(waiting: Omit<PendingChain, 'createdAt'>) {
	const { jobId, jobType: type, input, slots, nodeId, sessionId, planId, ...chain } = waiting
	const marked = slots.map(({ waitJobId, ...slot }) => ({ ...slot, url: pendingAssetUrl(waitJobId) }))
	const origin = planId === undefined ? chain.origin : 'agent'
	return { jobId, type, input: fillSlots(type, input, marked), maker: chain.maker, nodeId, sessionId, origin }
}

/** The first thing that a finished job has made. */
const jobAssetUrl = ({ result }: JobRecord): string | undefined =>
	textsOf(result?.assetUrls)[0] ?? filledText(result?.assetUrl)

export const pendingChains = new PendingChains({
	file: agentChainsFile,
	loadJob: (jobId) => jobStore.get(jobId),
	enqueue: (request) => jobEngine.enqueue(request),
	giveUp: (request, failure) => jobEngine.giveUp(request, failure),
	readBoard: readBoardFile,
	frameOf: (input) => storyboardDesk().frameOf(input),
})

onCanvasRemoved((canvasId) => pendingChains.cancel((chain) => chain.canvasId === canvasId))
