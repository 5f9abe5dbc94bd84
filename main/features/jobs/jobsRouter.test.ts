/*
 * Calls the jobs router's handlers directly, without a window, against the job store that the
 * router itself uses. One test follows an order from request to stored job, the other checks that
 * pricing works while the keychain is locked. Keychain, providers and jobs are shared state, so
 * setup comes before the quotes.
 */
import { expect, test, vi } from 'vitest'
import { setKeychain } from '../../core/secrets'
import { upsertProvider } from '../providers/store'
import { jobStore } from './jobStore'
import { jobsRouter } from './jobsRouter'

const context = { senderId: 1 }

test('a job keeps what it was asked for, and an estimate needs no provider', async () => {
	const request = { type: 'image_gen', prompt: 'A fox', nodeId: 'n', shotId: '', imgIdx: 0, count: 2 } as const
	const { jobId } = await jobsRouter.enqueue.handle([request], context)
	const job = await jobsRouter.get.handle([jobId], context)
	expect(job).toMatchObject({ type: 'image_gen', nodeId: 'n' })
	// `typedPrompt` is added on the way, while `nodeId` sits on the job itself and the empty
	// `shotId` is dropped, so this isn't a storyboard order.
	expect(job?.input).toEqual({ prompt: 'A fox', typedPrompt: 'A fox', imgIdx: 0, count: 2 })
	const quote = await jobsRouter.estimateCost.handle([{ type: 'video_gen', mode: 'flf' }], context)
	expect(quote).toEqual({ priced: false, reason: 'missing-model' })
	await jobsRouter.cancel.handle([jobId], context)
})

test('for a price nobody is asked for the password of their keychain', async () => {
	const isLocked = () => {
		throw new Error('locked')
	}
	const keychain = { isAvailable: () => true, backend: () => 'secret_service', encrypt: Buffer.from, decrypt: isLocked }
	const unlock = vi.fn(async () => {})
	setKeychain({ ...keychain, unlock })
	await upsertProvider({ id: 'mine', type: 'fal', apiKey: 'secret' })
	// Forgets calls made while saving the provider, so the last check counts only later ones.
	unlock.mockClear()
	const request = { type: 'image_gen', providerId: 'mine' } as const
	expect(await jobsRouter.estimateCost.handle([request], context)).toMatchObject({ priced: true, providerId: 'mine' })
	const failed = { ...request, status: 'failed', progress: 0, input: request, attempts: 0, createdAt: 1 } as const
	await jobStore.create({ ...failed, id: 'refused' })
	await jobStore.create({ ...failed, id: 'paid', firstSubmitAt: 1 })
	await jobStore.create({ ...failed, id: 'lost', firstSubmitAt: 0 })
	await jobStore.create({ ...failed, id: 'deleted', firstSubmitAt: 1, providerId: 'deleted' })
	const priceOf = (id: string) => jobsRouter.estimateRetry.handle([id], context)
	// `deleted` has the same `firstSubmitAt` as `paid`, but its provider isn't stored, so the
	// quote comes from `mine`.
	for (const id of ['refused', 'lost', 'deleted'])
		expect(await priceOf(id)).toMatchObject({ priced: true, providerId: 'mine' })
	expect(await priceOf('paid')).toBeUndefined()
	expect(unlock).not.toHaveBeenCalled()
	setKeychain(undefined)
})
