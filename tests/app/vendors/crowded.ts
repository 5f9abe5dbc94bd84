import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'

export interface Room {
	/** On how many orders the vendor works at the same time. */
	places: number
	/** What it has taken. */
	taken: VendorRequest['body'][]
	/** How many of them it is at work on. */
	working: number
	/** Somebody came while it had no places at all, and was told to wait a minute. */
	hasSentAway?: boolean
}

const TOO_MANY = { code: 'RateLimitExceeded.EndpointConcurrency', message: 'Too many tasks at once' }

/** The same vendor with room for a few orders: what is more it refuses, and takes nothing. */
export function crowded(api: VendorApi, room: Room, { workMs = 300, isSlow = false } = {}): VendorApi {
	const refusal = (waitS: number): VendorAnswer => ({
		...{ status: 429, headers: { 'retry-after': `${waitS}` }, body: { error: TOO_MANY } },
	})
	return (request) => {
		const answer = api(request)
		if (!answer || request.method !== 'POST') return answer
		room.hasSentAway = room.places === 0
		if (room.hasSentAway) return refusal(60)
		if (room.working >= room.places) return refusal(1)
		room.taken.push(request.body)
		room.working++
		setTimeout(() => room.working--, workMs)
		// Whoever makes pictures answers with them.
		return isSlow ? { ...answer, afterMs: workMs } : answer
	}
}
