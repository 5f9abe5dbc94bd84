/*
 * Checks that picture runs follow their place when it moves mid-flight, drop pictures whose place
 * is gone, and report one failure without losing the rest.
 */
import { expect, test } from 'vitest'
import { answerPages } from '../../tests/answerPages'
import { useWorkspace } from '../canvas/workspace/useWorkspace'
import { makePictures, movePictureRuns } from './pictureRuns'

test('pictures land where their place is by then, also when one of them fails', async () => {
	const finish: ((url: string) => void)[] = []
	const asked: unknown[] = []
	answerPages({
		routes: { resolve: () => ({ providerId: 'p', modelId: 'm' }) },
		ai: {
			generateImage: async (request) => {
				asked.push(request)
				// Each request hangs until the test calls its entry in `finish`; an empty URL
				// rejects it.
				const assetUrl = await new Promise<string>((resolve, reject) =>
					finish.push((url) => (url ? resolve(url) : reject(new Error('No credit left')))),
				)
				return { assetUrl } as never
			},
		},
	})
	const kept: string[] = []
	const keep = (place: string, url: string, isFirst: boolean) => void kept.push(`${place} ${url} ${isFirst}`)
	const order = { name: 'shot', count: 3, request: { prompt: 'Rain', ratio: '1536x1024' }, keep }
	const first = makePictures('shot:0', order)
	const gone = makePictures('shot:1', { ...order, count: 1 })
	// A second order for a busy place gets the same promise and requests nothing, hence 3 + 1 = 4
	// requests below.
	expect(makePictures('shot:0', order)).toBe(first)
	await expect.poll(() => finish.length).toBe(4)
	expect(asked[0]).toEqual({ prompt: 'Rain', ratio: '1536x1024', chosenRatio: '3:2', providerId: 'p', model: 'm' })

	movePictureRuns(
		new Map([
			['shot:0', 'shot:1'],
			['shot:1', undefined],
		]),
	)
	// Entries 0 to 2 belong to `first`, now at `shot:1`; entry 3 belongs to `gone`, so `c.png` is
	// made but never kept.
	for (const [index, url] of ['a.png', '', 'b.png', 'c.png'].entries()) finish[index]!(url)
	expect(await Promise.all([first, gone])).toEqual(['No credit left', undefined])
	expect(kept).toEqual(['shot:1 a.png true', 'shot:1 b.png false'])
	await expect
		.poll(() => useWorkspace.getState().announced?.text, { timeout: 5000 })
		.toMatch(/^shot：生成中….*; shot：2 张图片; shot：No credit left/)
})
