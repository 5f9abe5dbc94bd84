import { readBodyCapped } from '../../core/readBodyCapped'
import { pluginFetch } from '../plugins/install/pluginFetch'

const TIMEOUT_MS = 10_000
const SILENCE_MS = 30_000

/**
 * The hosts that haven't answered, each with the time until which it isn't asked again. Many networks can't reach
 * GitHub, and each entry of the catalog would wait for its answer.
 */
const silentUntil = new Map<string, number>()
const answeredAt = new Map<string, number>()

interface Question {
	maxMb: number
	headers?: Record<string, string>
	/** The host is asked even if it was silent a moment ago, because the user waits for this answer. */
	isUrgent?: boolean
}

/** Sends a request with limits for the time and the size of the answer, because the server may not be trustworthy. */
export async function askMarket(
	url: string,
	{ maxMb, headers, isUrgent = false }: Question,
): Promise<{ response: Response; body: Buffer }> {
	const { host } = new URL(url)
	const askedAt = Date.now()
	if (!isUrgent && askedAt < (silentUntil.get(host) ?? 0)) throw new Error(`${host} has not answered of late`)
	const signal = AbortSignal.timeout(TIMEOUT_MS)
	try {
		const response = await pluginFetch(url, { headers, signal, cache: 'no-store' })
		answeredAt.set(host, Date.now())
		silentUntil.delete(host)
		const body = await readBodyCapped(response, maxMb * 1024 * 1024, signal)
		return { response, body }
	} catch (error) {
		const isSilent = signal.aborted && askedAt > (answeredAt.get(host) ?? 0)
		if (isSilent) silentUntil.set(host, Date.now() + SILENCE_MS)
		throw error
	}
}

/** Throws if the server has refused the request. */
export function assertOk({ ok, status, url }: Response): void {
	if (!ok) throw new Error(`${url} answered ${status}`)
}
