import type { VendorAnswer, VendorApi, VendorRequest } from './startVendor'

export interface Room {
	/** How many orders the vendor works on at the same time. Tests may change it. */
	places: number
	/** The orders that the vendor has accepted. */
	taken: VendorRequest['body'][]
	/** How many of these orders aren't finished yet. */
	working: number
	/** The last order came while `places` was 0. It was refused with the advice to wait a minute. */
	hasSentAway?: boolean
}

const TOO_MANY = { code: 'RateLimitExceeded.EndpointConcurrency', message: 'Too many tasks at once' }

/** Makes a vendor refuse orders while it is working on as many as it has places for. */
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
		// A vendor that makes pictures answers only when the picture is finished.
		return isSlow ? { ...answer, afterMs: workMs } : answer
	}
}
