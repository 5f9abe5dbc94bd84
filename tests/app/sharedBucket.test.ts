/*
 * Plays one user of a bucket in which a colleague's file already lies, and follows two risky
 * actions: uploading under a taken name and deleting a folder. `dropOnLibrary` brings the local
 * file in, twice, first while the bucket refuses to say what it holds and then while it answers.
 * The content of the object tells whether something was replaced. Before the deletion, one of the
 * two files is put on a canvas, which the question has to mention.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from 'puppeteer-core'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startBucket } from './buckets/startBucket'
import { call, press, sees } from './pageSteps'
import { settleUser } from './settledUser'
import { newUserData, openCanvas } from './startApp'
import { PICTURE } from './vendors/pictures'

/** Drags files from outside the app onto the library. */
async function dropOnLibrary(page: Page, files: string[]) {
	const library = await page.waitForSelector('section[aria-label="云端资产"]')
	const { x, y } = await library!.clickablePoint()
	// The drag is sent over the DevTools protocol, because it has to carry paths of local files.
	// Entering and hovering come before the drop, as in a real drag.
	const session = await page.createCDPSession()
	const data = { items: [], files, dragOperationsMask: 1 }
	for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
		await session.send('Input.dispatchDragEvent', { type, x, y, data })
	await session.detach()
}

test('who shares a bucket replaces a file only knowingly, and hears which files are in use before deleting them', async () => {
	const bucket = await startBucket('tos')
	onTestFinished(bucket.close)
	const contentOf = (key: string) => Buffer.from(bucket.objects.get(key)!.bytes).toString()
	bucket.objects.set('film/still.png', { bytes: Buffer.from('of a colleague'), type: 'image/png' })
	bucket.objects.set('film/hero.png', { bytes: PICTURE.png, type: 'image/png' })
	const userData = newUserData()
	settleUser(userData, { nodes: [], edges: [] })
	const still = join(userData, 'still.png')
	writeFileSync(still, 'mine')
	const { page } = await openCanvas(userData)
	await call(page, 'storage.upsertConfig', { ...bucket.config, isDefault: true })
	await press(page, '资料库 / 风格广场')
	await press(page, '云端资产', 'tab')
	await press(page, 'film')
	await press(page, '插入到画布 hero.png')

	// The bucket is too busy to say which files it has.
	bucket.misbehave = ({ method }) => (method === 'HEAD' ? bucket.refuse(503, 'SlowDown') : undefined)
	await dropOnLibrary(page, [still])
	await sees(page, '该名称已被占用，没有替换任何文件')
	expect(contentOf('film/still.png')).toBe('of a colleague')
	bucket.misbehave = () => undefined
	await dropOnLibrary(page, [still])
	await sees(page, '替换 1 个同名文件？')
	await press(page, '替换')
	// The earlier check found the old content, so the change follows from the confirmed question.
	await vi.waitFor(() => expect(contentOf('film/still.png')).toBe('mine'))

	const { activeProjectId: projectId } = await call<{ activeProjectId: string }>(page, 'canvas.manifest.get')
	// The new canvas is empty, so `hero.png` is now used on a canvas that is not shown. It still
	// has to be counted.
	await call(page, 'canvas.canvas.create', { projectId })
	await page.waitForSelector('[data-node-id]', { hidden: true })
	await press(page, '根目录')
	await press(page, '删除文件夹 film')
	// The folder holds two files, and `still.png` was never put on a canvas, hence 1.
	await sees(page, '画布正在使用其中 1 个文件。')
})
