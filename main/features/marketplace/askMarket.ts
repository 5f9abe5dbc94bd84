import { readBodyCapped } from '../../core/readBodyCapped'
import { pluginFetch } from '../plugins/install/pluginFetch'

const TIMEOUT_MS = 10_000
const SILENCE_MS = 30_000

/** In many networks the code host never answers: then a whole catalog must not wait for it, one entry after another. */
const silentUntil = new Map<string, number>()
const answeredAt = new Map<string, number>()

interface Question {
	maxMb: number
	headers?: Record<string, string>
	/** Somebody waits for this one answer: it is asked for even if the host was silent a moment ago. */
	isUrgent?: boolean
}

/** What a stranger's server sends is over soon, and fits into the memory. */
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

/** For answers that are of no use when they are refusals. */
export function assertOk({ ok, status, url }: Response): void {
	if (!ok) throw new Error(`${url} answered ${status}`)
}
