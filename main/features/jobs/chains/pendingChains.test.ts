/*
 * Runs `PendingChains` with stubbed options. The job that the film waits for has already ended, so
 * `add` alone sends the film through `#advance`, without `onJobSettled`. One test follows a failed
 * picture to a frame that the shot already has, the other a cancellation that meets a start under
 * way.
 */
import { firstValueFrom } from 'rxjs'
import { expect, test } from 'vitest'
import type { JobRecord } from '#shared'
import { agentChainsFile } from '../../../core/paths'
import { type PendingChain, PendingChains } from './pendingChains'

const film: PendingChain = {
	jobId: 'film',
	jobType: 'video_gen',
	input: {},
	slots: [{ waitJobId: 'frame', fill: 'imageAssetUrl' }],
	targetLabel: '',
	createdAt: 1,
}

test.each([
	['another candidate', undefined, ['former']],
	['what was to take its place', 'former', []],
])('where %s is refused, what does the film of a shot with a first frame begin with?', async (_, redrawn, begun) => {
	const frames: unknown[] = []
	const chains = new PendingChains({
		file: agentChainsFile,
		// An earlier release has ordered the film. It stored the brief only with the picture.
		loadJob: async () =>
			({ status: 'failed', error: 'A knife', input: { redrawn, briefs: ['Rain'] } }) as unknown as JobRecord,
		enqueue: async ({ input }) => frames.push(input.imageAssetUrl),
		giveUp: async () => {},
		readBoard: async () => null,
		frameOf: async ({ redrawn, briefs }) => (redrawn === 'former' || !briefs ? undefined : 'former'),
	})
	// Subscribes before `add`, because a plain `Subject` replays nothing and `add` doesn't wait
	// for the chain to end.
	const ended = firstValueFrom(chains.ended)
	await chains.add([{ ...film, origin: 'storyboard' }])
	await ended
	// If `redrawn` is `former`, `frameOf` finds nothing and the input has no `wordsAlone`, so the
	// film ends without `enqueue`.
	expect(frames).toEqual(begun)
})

test('whoever takes back what is just beginning can find its job', async () => {
	let begin = () => {}
	const begun = new Promise<void>((resolve) => (begin = resolve))
	const chains = new PendingChains({
		file: agentChainsFile,
		loadJob: async () => ({ status: 'completed', result: { assetUrl: 'frame' } }) as unknown as JobRecord,
		enqueue: () => begun,
		giveUp: () => Promise.reject(new Error('It has begun')),
		readBoard: async () => null,
		frameOf: async () => undefined,
	})
	await chains.add([film])
	let isOver = false
	const cancelling = chains.cancel(() => true).then(() => (isOver = true))
	// Lets the promise callbacks that are due run, so a `cancel` that didn't wait for `enqueue`
	// would have set `isOver` by now.
	await new Promise(setImmediate)
	expect(isOver).toBe(false)
	begin()
	await cancelling
	expect(chains.laterJob('film')).toBeUndefined()
})
