import { readBodyCapped } from '../../core/readBodyCapped'
import { pluginFetch } from '../plugins/install/pluginFetch'

const TIMEOUT_MS = 10_000

/** What a stranger's server sends is over soon, and fits into the memory. */
export async function askMarket(
	url: string,
	{ maxMb, headers }: { maxMb: number; headers?: Record<string, string> },
): Promise<{ response: Response; body: Buffer }> {
	const signal = AbortSignal.timeout(TIMEOUT_MS)
	const response = await pluginFetch(url, { headers, signal, cache: 'no-store' })
	const body = await readBodyCapped(response, maxMb * 1024 * 1024, signal)
	return { response, body }
}

/** For answers that are of no use when they are refusals. */
export function assertOk({ ok, status, url }: Response): void {
	if (!ok) throw new Error(`${url} answered ${status}`)
}
