import { createHash } from 'node:crypto'
import {
	assertNoPageIn,
	describeNetworkFailure,
	guessModelCapabilities,
	hideCredentials,
	type ModelList,
	type ProviderContext,
	recordOf,
	refusalIn,
	refusalKindOf,
	textOfPage,
	tryKey,
	vendorHeaders,
} from '#ai'
import {
	changeWords,
	definedOnly,
	Failure,
	type ModelCapability,
	reason,
	reasonText,
	sentenceOf,
	type Why,
	withDetail,
} from '#shared'
import { modelListOf } from './modelLists'

export interface RemoteModel {
	id: string
	name: string
	caps: ModelCapability[]
}

export interface ConnectionTestResult {
	ok: boolean
	/** `undefined` if the test couldn't tell. */
	reachable?: boolean
	/** The vendor's message about a wrong key, which may be empty. `undefined` if the key isn't known to be wrong. */
	keyRefusal?: string
	latencyMs: number
	modelCount?: number
	error?: string
}

const MODEL_LIST_TIMEOUT_MS = 10_000
const MODEL_LIST_CACHE_MS = 600_000

interface Listing {
	list: ModelList
	host: string
	urls: string[]
	headers: Headers
}

/** Throws if the vendor can't list its models, or if its address is unknown. */
function prepareListing(context: ProviderContext): Listing {
	const { list, host } = modelListOf(context)
	const { apiKey } = context
	return { list, host, urls: list.urls(host, apiKey), headers: vendorHeaders(context, list.headers(apiKey)) }
}

/**
 * Tries one address after the other. Returns the first answer that isn't a 404, else the last one. Throws if a web page
 * answers, because it says nothing about the key.
 */
async function requestListing({ urls, headers }: Listing): Promise<Response> {
	let response: Response | undefined
	for (const url of urls) {
		await response?.body?.cancel()
		response = await fetch(url, { headers, signal: AbortSignal.timeout(MODEL_LIST_TIMEOUT_MS) })
		if (response.status === 404) continue
		await assertNoPageIn(response)
		break
	}
	return response!
}

async function readListing(listing: Listing, response: Response): Promise<RemoteModel[]> {
	const { list } = listing
	const reply = (await response.json()) as Record<string, unknown> | null
	const models = reply?.[list.member] ?? []
	if (!Array.isArray(models)) throw new Error(`"${list.member}" is no list`)
	const found = models.flatMap((model) => {
		const { id, name, isLeaving } = list.read(model ?? {})
		if (typeof id !== 'string' || !id || isLeaving) return []
		return [{ id, name: typeof name === 'string' && name ? name : id }]
	})
	const withCaps = await Promise.all(found.map(async (model) => ({ ...model, caps: await capsOf(model.id, listing) })))
	return withCaps.filter(({ caps }) => caps.length > 0)
}

async function capsOf(model: string, { list: { about }, host, headers }: Listing): Promise<ModelCapability[]> {
	if (!about) return guessModelCapabilities(model)
	const question = { method: 'POST', headers, body: JSON.stringify({ model }) }
	const response = await fetch(about.url(host), { ...question, signal: AbortSignal.timeout(MODEL_LIST_TIMEOUT_MS) })
	return about.capsIn(Object(await response.json().catch(() => undefined)))
}

/** " — " and the vendor's message. Empty if no message is found. */
async function vendorReason(response: Response): Promise<string> {
	const body = textOfPage(await response.text().catch(() => '')).trim()
	const reason = messageIn(body) ?? (body.length < 300 ? body : '')
	return reason && ` — ${reason}`
}

function messageIn(body: string): string | undefined {
	try {
		const answer = JSON.parse(body)
		const words = refusalIn(answer) || answer.message
		return typeof words === 'string' ? words : undefined
	} catch {
		return undefined
	}
}

/** "HTTP 500 Internal Server Error — what the vendor says" */
const describeRefusal = async (response: Response): Promise<string> =>
	reasonText('answered', { status: `${response.status} ${response.statusText}` }) + (await vendorReason(response))

/** Asks the vendor for its models, without the cache of `listRemoteModels`. */
export async function fetchRemoteModels(context: ProviderContext): Promise<RemoteModel[]> {
	const listing = prepareListing(context)
	const fail = (why: Why): never => {
		throw new Failure(changeWords(why, (words) => hideCredentials(words, context)))
	}
	const response = await requestListing(listing).catch((error) => fail(describeNetworkFailure(error)))
	if (!response.ok) return fail(withDetail(reason('notListed'), await describeRefusal(response)))
	return readListing(listing, response).catch((error) =>
		fail(withDetail(reason('notListed'), reason('badModelList', { detail: error.message }))),
	)
}

const finished = new Map<string, { at: number; models: RemoteModel[] }>()
const underWay = new Map<string, Promise<RemoteModel[]>>()

export const clearRemoteModelCache = (): void => finished.clear()

/** Remembers the vendor's answer for up to ten minutes. Equal calls at the same time share one request. */
export async function listRemoteModels(context: ProviderContext): Promise<RemoteModel[]> {
	// The context holds the API key, so only its hash is kept in memory.
	const key = createHash('sha256').update(JSON.stringify(context)).digest('hex')
	const known = finished.get(key)
	if (known && Date.now() - known.at < MODEL_LIST_CACHE_MS) return known.models
	const request = underWay.get(key) ?? fetchRemoteModels(context).finally(() => underWay.delete(key))
	underWay.set(key, request)
	const models = await request
	finished.set(key, { at: Date.now(), models })
	return models
}

type Verdict = Omit<ConnectionTestResult, 'latencyMs'>

async function readRefusal({ type }: ProviderContext, response: Response): Promise<Verdict> {
	const { status } = response
	const message = await response.clone().text()
	const isWrongKey = refusalKindOf({ status, message }, recordOf(type).signs) === 'wrongKey'
	const isAboutKey = isWrongKey || status === 401 || status === 403
	const error = isAboutKey
		? reasonText('keyRefused', { status }) + (await vendorReason(response))
		: await describeRefusal(response)
	return { ok: false, reachable: true, error, ...(isWrongKey && { keyRefusal: messageIn(message) ?? '' }) }
}

/** Tests the key by asking for the models. If there is no list of them, tries another request that needs a key. */
async function askWithKey(context: ProviderContext, listing: Listing | undefined): Promise<Verdict> {
	const response = listing && (await requestListing(listing))
	if (response?.ok) {
		const models = await readListing(listing!, response).catch(() => undefined)
		return { ok: true, reachable: true, modelCount: models?.length }
	}
	if (response && response.status !== 404) return await readRefusal(context, response)
	const isGood = await tryKey(context)
	if (isGood) return { ok: true, reachable: true }
	if (isGood === false) return { ok: false, reachable: true, keyRefusal: '', error: reasonText('keyNotAccepted') }
	if (response) return { ok: false, reachable: true, error: reasonText('nothingToList') }
	return { ok: false, error: reasonText('keyNotTested', { vendor: recordOf(context.type).name || context.type }) }
}

/** Does the provider answer, and does it accept the key? Never fails. */
export async function testProviderConnection(context: ProviderContext): Promise<ConnectionTestResult> {
	const start = performance.now()
	const clean = (words: string | undefined) => words && hideCredentials(words, context)
	const answer = async (verdict: Promise<Verdict> | Verdict): Promise<ConnectionTestResult> => {
		const { error, keyRefusal, ...rest } = await verdict
		const latencyMs = Math.round(performance.now() - start)
		return definedOnly({ ...rest, latencyMs, error: clean(error), keyRefusal: clean(keyRefusal) })
	}
	let listing: Listing | undefined
	try {
		listing = recordOf(context.type).list && prepareListing(context)
	} catch (error) {
		return answer({ ok: false, reachable: false, error: (error as Error).message })
	}
	return await answer(askWithKey(context, listing)).catch((error) =>
		answer({
			ok: false,
			reachable: false,
			error: sentenceOf(withDetail(reason('notConnected'), describeNetworkFailure(error))),
		}),
	)
}
