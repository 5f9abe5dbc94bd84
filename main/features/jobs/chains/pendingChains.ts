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
import type { JobInput } from '../jobInput'
import { jobStore } from '../jobStore'
import { storyboardDesk } from '../storyboardDesk'
import { type FilledSlot, fillSlots, jobAssetUrl, wordsInstead } from './chainInput'

/** A generation that an agent proposes. Once its plan is applied, it waits for the jobs that its `slots` name. */
export interface ChainDraft {
	/** The node that will generate. */
	nodeId: string
	jobType: string
	/** The job's input. Only the files that other jobs are still making are missing. */
	input: JobInput
	slots: ChainSlot[]
	targetLabel: string
	/** The id of the job that this chain becomes. Other chains may wait for that job. */
	jobId: string
	/**
	 * The provider and the model whose price the user has seen. `undefined` if no provider was found, and in orders of
	 * earlier releases.
	 */
	maker?: ModelRef
}

export interface PendingChain extends Omit<ChainDraft, 'nodeId'> {
	/** `undefined` for the film of a storyboard's shot, which has no node. */
	nodeId?: string
	/** The id of the agent's plan that contains this chain. `undefined` if the user has ordered it. */
	planId?: string
	/** `undefined` if no stored board has the node. */
	canvasId?: string
	sessionId?: string
	/** The `origin` of the job if the user has ordered it. With a `planId`, the job's `origin` is `agent`. */
	origin?: string
	createdAt: number
	/** The plan's nodes are on the board, so a node that is missing there was deleted. */
	isPlaced?: true
}

interface ChainOptions {
	file: string
	loadJob(jobId: string): Promise<JobRecord | undefined>
	enqueue(request: EnqueueRequest): Promise<unknown>
	/** Stores the job as failed, so that its node stops waiting. */
	giveUp(request: EnqueueRequest, failure: string): Promise<unknown>
	readBoard(canvasId: string): Promise<Board | null>
	/** The first frame that the order's shot has by now, as in `StoryboardDesk`. */
	frameOf(input: JobInput): Promise<string | undefined>
}

/** Keeps each chain, also over a restart of the app, until it starts or fails. */
export class PendingChains {
	#chains: PendingChain[] = []
	readonly #ending = new Map<PendingChain, Promise<void>>()
	#nextWrite?: Promise<void>

	/** Emits each chain that has ended. Its job is in the queue now, or `failure` says why it wasn't queued. */
	readonly ended = new Subject<{ chain: PendingChain; failure?: string }>()

	constructor(readonly options: ChainOptions) {}

	/** Stores new chains, then starts those whose files are there already. */
	async add(chains: PendingChain[]): Promise<void> {
		if (chains.length === 0) return
		this.#chains.push(...chains)
		await this.#write()
		for (const chain of chains) void this.#advance(chain)
	}

	/** Call this when a job has ended. The chains that wait for it then start, fail, or wait for their other jobs. */
	async onJobSettled(job: JobRecord): Promise<void> {
		const waiting = this.#chains.filter(({ slots }) => slots.some(({ waitJobId }) => waitJobId === job.id))
		await Promise.all(waiting.map((chain) => this.#goOn(chain)))
	}

	/** The ids of all jobs that chains wait for. Ended jobs are included, because the chains still need their results. */
	sources(): string[] {
		return this.#chains.flatMap(({ slots }) => slots.map(({ waitJobId }) => waitJobId))
	}

	/** Cancels chains. A chain that is just starting isn't stopped, but its job exists when this resolves. */
	async cancel(isMeant: (chain: PendingChain) => boolean): Promise<void> {
		await Promise.all(this.#chains.filter(isMeant).map((chain) => this.#end(chain, reasonText('cancelled'))))
	}

	/** Call this when the nodes of a plan are on their board. */
	async place(planId: string): Promise<void> {
		const placed = this.#chains.filter((chain) => chain.planId === planId)
		for (const chain of placed) chain.isPlaced = true
		if (placed.length > 0) await this.#write()
	}

	/** The job that a chain will become, presented as a queued job. */
	laterJob(jobId: string): JobRecord | undefined {
		return this.laterJobs((chain) => chain.jobId === jobId)[0]
	}

	/** Like `laterJob`, for several chains. Newest first. */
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

	/** Loads the chains that an earlier run of the app has stored. Call this before unfinished jobs continue. */
	async recover(): Promise<void> {
		const { file, loadJob } = this.options
		const left = (await readJsonList(file)) as PendingChain[]
		const known = await Promise.all(left.map(({ jobId }) => loadJob(jobId)))
		this.#chains = left.filter((_, index) => !known[index])
		if (left.length > this.#chains.length) await this.#write()
	}

	/** Ends all chains, and stores a failed job for each. */
	async giveUpAll(failure: string): Promise<void> {
		const left = this.#chains
		this.#chains = []
		await Promise.all(left.map((chain) => this.options.giveUp(requestOf(chain), failure)))
		await this.#write()
		for (const chain of left) this.ended.next({ chain, failure })
	}

	/** Starts the chains whose files were finished before the app closed. Call this once jobs can be ordered. */
	async goOn(): Promise<void> {
		await Promise.all(this.#chains.map((chain) => this.#goOn(chain)))
	}

	/** Says whether a chain is going to generate in this node. */
	isWaiting(nodeId: string): boolean {
		return this.#chains.some((chain) => chain.nodeId === nodeId)
	}

	/** Says whether a chain will become the job with this id. */
	#isPending(jobId: string): boolean {
		return this.#chains.some((chain) => chain.jobId === jobId)
	}

	/**
	 * Ends the chain if its board no longer has its node, or a node whose result it waits for. A chain that the user has
	 * ordered also ends if the wire between the two nodes was removed. Otherwise advances the chain.
	 */
	async #goOn(chain: PendingChain): Promise<void> {
		const { planId, canvasId, nodeId, slots, targetLabel: label, isPlaced = planId === undefined } = chain
		const board = isPlaced && canvasId !== undefined ? await this.options.readBoard(canvasId) : null
		const isGone = (id: string | undefined) => id !== undefined && board?.nodes.some((node) => node.id === id) === false
		if (isGone(nodeId)) return this.#end(chain, reasonText('cancelled'))
		const isWiredIn = (id: string) => board?.edges.some((edge) => edge.sourceId === id && edge.targetId === nodeId)
		// Agents may use the result of a node without a wire.
		const isCutOff = (id: string | undefined) => planId === undefined && id !== undefined && isWiredIn(id) === false
		for (const { waitJobId } of slots) {
			const source = await this.options.loadJob(waitJobId)
			if (isGone(source?.nodeId) || isCutOff(source?.nodeId))
				return this.#end(chain, reasonText('chainSourceDeleted', { label }))
		}
		await this.#advance(chain)
	}

	/**
	 * Starts the chain if all its files are there, or lets it wait for them. If a file will never come, the chain fails,
	 * unless `#frameInstead` or `wordsInstead` finds a way without that file.
	 */
	async #advance(chain: PendingChain): Promise<void> {
		const filled: FilledSlot[] = []
		let { input } = chain
		for (const { waitJobId, ...slot } of chain.slots) {
			const job = await this.options.loadJob(waitJobId)
			// Earlier releases ordered films without `briefs`. Such a film gets those of the picture that it waits for.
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

	/**
	 * Called when a job that the chain waits for has failed. For a storyboard's film, returns the first frame that the
	 * shot has by now, but not the one that the failed picture was to replace.
	 */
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

	/**
	 * Stores the job before it removes the chain. Otherwise a kill of the app in between would leave the node waiting for
	 * ever.
	 */
	async #carryOut(chain: PendingChain, failure?: string, input?: JobInput): Promise<void> {
		const request = { ...requestOf(chain), ...(input && { input }) }
		const { enqueue, giveUp } = this.options
		// A storyboard's film that is cancelled or gets no first frame leaves no failed job, because its shot already shows
		// the state of that frame.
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

	/** Chains that end at the same time share one write. If the disk is full, the write is repeated later. */
	#write(): Promise<void> {
		const { file } = this.options
		this.#nextWrite ??= queueFileTask(file, () => {
			this.#nextWrite = undefined
			return replaceFileInTheEnd(file, toJsonText(this.#chains))
		}).catch(() => {})
		return this.#nextWrite
	}
}

/** The order of a chain's job. Placeholders stand for missing files, so that the job can't be ordered without them. */
export function requestOf(waiting: Omit<PendingChain, 'createdAt'>) {
	const { jobId, jobType: type, input, slots, nodeId, sessionId, planId, ...chain } = waiting
	const marked = slots.map(({ waitJobId, ...slot }) => ({ ...slot, url: pendingAssetUrl(waitJobId) }))
	const origin = planId === undefined ? chain.origin : 'agent'
	return { jobId, type, input: fillSlots(type, input, marked), maker: chain.maker, nodeId, sessionId, origin }
}

export const pendingChains = new PendingChains({
	file: agentChainsFile,
	loadJob: (jobId) => jobStore.get(jobId),
	enqueue: (request) => jobEngine.enqueue(request),
	giveUp: (request, failure) => jobEngine.giveUp(request, failure),
	readBoard: readBoardFile,
	frameOf: (input) => storyboardDesk().frameOf(input),
})

onCanvasRemoved((canvasId) => pendingChains.cancel((chain) => chain.canvasId === canvasId))
