import { expect, test } from 'vitest'
import type { JobRecord } from '#shared'
import { agentChainsFile } from '../../../core/paths'
import { PendingChains } from './pendingChains'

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
	const slots = [{ waitJobId: 'frame', fill: 'imageAssetUrl' } as const]
	await chains.add([{ jobId: 'film', jobType: 'video_gen', input: {}, slots, targetLabel: '', createdAt: 1 }])
	let isOver = false
	const cancelling = chains.cancel(() => true).then(() => (isOver = true))
	await new Promise(setImmediate)
	expect(isOver).toBe(false)
	begin()
	await cancelling
	expect(chains.laterJob('film')).toBeUndefined()
})
