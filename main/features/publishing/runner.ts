import { setTimeout as pause } from 'node:timers/promises'
import {
	type CanvasNode,
	errorText,
	Failure,
	newUuid,
	type PublishAccount,
	type PublishOutcome,
	type PublishOutcomes,
	type PublishProgress,
	type PublishRequest,
	reason,
	reasonText,
	sentenceOf,
	textOf,
	textsOf,
} from '#shared'
import { unlessAborted } from '../../core/unlessAborted'
import { withTempDir } from '../../core/withTempDir'
import { findPlace } from '../canvas/store'
import { jobEngine } from '../jobs/jobEngine'
import { runSyncJob, type SyncJobReport } from '../jobs/syncJob'
import { getPublishAccount } from './accounts'
import { type CheckedAdapter, checkAdapterSource } from './adapterSource'
import { type AssetServer, startAssetServer } from './assetServer'
import { emitPublishEvent } from './events'
import { checkPerson, signInOf, verifyPublishLogin } from './login'
import { buildAdapterPayload, collectRunAssetUrls } from './payload'
import { maybePosted, type PostingTools, postToAccount } from './postToAccount'
import { openPublishWindow } from './windows'

const ADAPTER_TIMEOUT_MS = 900_000
const PROGRESS_WRITE_MS = 1_500

/** Fires when the app closes. */
const ending = new AbortController()
const running = new Set<Promise<unknown>>()

/**
 * The ids of jobs whose film or pictures have changed. A page may tell this before its request to run the job arrives.
 */
const withdrawn = new Set<string>()

/**
 * Keeps the job from beginning further posts. If a post's form is already being filled in, the post is dropped when its
 * adapter calls `beforePublish`.
 */
export const withdrawPost = (jobId: string): void => void withdrawn.add(jobId)

/** Resolves once nothing is being posted. */
export async function publishingSettled(): Promise<void> {
	while (running.size > 0) await Promise.allSettled(running)
}

/** Called when the app closes. No further account gets its post. */
export async function endPublishing(): Promise<void> {
	ending.abort(new Failure(reason('appClosed')))
	await publishingSettled()
}

export function createPublishRunner(given: Pick<PostingTools, 'openWindow'> & Partial<PostingTools>) {
	const tools = { verifyLogin: verifyPublishLogin, sleep: pause, timeoutMs: ADAPTER_TIMEOUT_MS, ...given }

	const run = (request: PublishRequest) =>
		withTempDir('vellora-publish-', async (folder) => {
			const { jobId, nodeId } = request
			const assets = await startAssetServer(collectRunAssetUrls(request), folder)
			const options = { jobId, nodeId, minResultWriteMs: PROGRESS_WRITE_MS }
			try {
				return await runSyncJob('publish', { ...request }, options, (report, cancelled) => {
					const signal = AbortSignal.any([cancelled, ending.signal])
					return postToAll({ request, assets, report, signal }, tools)
				})
			} finally {
				await assets.close()
			}
		})

	return {
		/** Posts to one account after another. Resolves after the last one, even if posts have failed. */
		runPublish(request: PublishRequest): Promise<{ jobId: string; result: PublishOutcomes }> {
			const done = run(request)
			running.add(done)
			const forget = () => {
				running.delete(done)
				withdrawn.delete(request.jobId)
			}
			done.then(forget, forget)
			return done
		},
	}
}

export const publishRunner = createPublishRunner({ openWindow: openPublishWindow })

/** The title, the description and the topics of a publishing node. */
const textsIn = ({ data = {} }: CanvasNode): string =>
	JSON.stringify([textOf(data.title), textOf(data.content), textsOf(data.tags)])

interface Run {
	request: PublishRequest
	assets: AssetServer
	report: SyncJobReport
	/** Fires when the run is cancelled, or the app closes. */
	signal: AbortSignal
}

async function postToAll({ request, assets, report, signal }: Run, tools: PostingTools): Promise<PublishOutcomes> {
	const { jobId, nodeId, targets } = request
	const findNode = async () => (nodeId === undefined ? undefined : await findPlace(nodeId))
	const before = await findNode()
	const runId = newUuid()
	const outcomes: PublishOutcomes = {}
	/** Stores the progress at once, because it must survive a kill of the app. */
	const keep = async (progress: PublishProgress) => {
		if (!(await report({ result: { ...progress } }, { atOnce: true }))) throw new Failure(reason('cancelled'))
	}
	emitPublishEvent({ type: 'run:start', runId, jobId, accountIds: targets.map(({ accountId }) => accountId) })
	const sizes = Promise.all(collectRunAssetUrls(request).map(assets.sizeOf))
	const size = (await unlessAborted(signal, sizes)).reduce((sum, each) => sum + each, 0)
	const payload = buildAdapterPayload(request, assets)
	/** The persons who have the post, each with the account by which this run has posted it, or '' for an earlier run. */
	const postedTo = new Map((request.postedTo ?? []).map((person) => [person, '']))

	/** Whether the post has changed since the run began. If its node was deleted, cancels the run and throws. */
	const hasChanged = async (): Promise<boolean> => {
		const now = before && (await findNode())
		if (before && !now) await jobEngine.cancel(jobId)
		signal.throwIfAborted()
		return withdrawn.has(jobId) || Boolean(before?.node && now?.node && textsIn(before.node) !== textsIn(now.node))
	}

	const post = async (account: PublishAccount, adapter: CheckedAdapter): Promise<PublishOutcome> => {
		const current = { accountId: account.id }
		const signedIn = signInOf(account.id)
		await keep({ accounts: outcomes, current: signedIn ? { ...current, signingIn: true } : current })
		if (signedIn) {
			await unlessAborted(signal, signedIn)
			await keep({ accounts: outcomes, current })
		}
		const { why, person = '' } = await unlessAborted(signal, checkPerson(account, postedTo, tools.verifyLogin))
		const refusal = (await hasChanged()) ? reason('publishChanged') : why
		if (refusal) return { ok: false, status: 'failed', error: sentenceOf(refusal) }
		const cutOff = { ...outcomes, [account.id]: maybePosted(reasonText('publishCutOff')) }
		const beforePublish = async () => {
			if (await hasChanged()) throw new Failure(reason('publishChanged'))
			await keep({ accounts: cutOff, current })
		}
		const onAsked = () => keep({ accounts: cutOff, current: { ...current, asked: true } })
		const outcome = await postToAccount({ account, adapter, payload, size, signal, beforePublish, onAsked }, tools)
		if (person && outcome.status !== 'failed') postedTo.set(person, account.id)
		return outcome
	}

	for (const [index, { accountId, adapterKey }] of targets.entries()) {
		signal.throwIfAborted()
		const account = await getPublishAccount(accountId)
		const adapter = await checkAdapterSource(adapterKey, request.adapters).catch(errorText)
		const told = { runId, accountId, label: account?.label ?? accountId }
		if (!account) outcomes[accountId] = { ok: false, error: reasonText('publishAccountGone') }
		else if (typeof adapter === 'string') outcomes[accountId] = { ok: false, error: adapter }
		else {
			emitPublishEvent({ type: 'account:start', ...told })
			outcomes[accountId] = await post(account, adapter)
			const progress = Math.round(((index + 1) * 100) / targets.length)
			await report({ progress, result: { accounts: outcomes } })
		}
		const { ok, error } = outcomes[accountId]
		emitPublishEvent({ type: 'account:done', ...told, ok, ...(error !== undefined && { error }) })
	}
	const ok = Object.values(outcomes).every((outcome) => outcome.ok)
	emitPublishEvent({ type: 'run:done', runId, jobId, ok })
	return outcomes
}
