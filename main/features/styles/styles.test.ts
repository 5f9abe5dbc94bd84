/*
 * Runs the style procedures through the router's handlers against a real file, so input checks,
 * sorting and storage are tested together. Each test starts from an empty list and looks at the
 * result through `list` or straight in the file.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { beforeEach, expect, test, vi } from 'vitest'
import { stylesFile } from '../../core/paths'
import type { StyleInput } from './styleStore'
import { stylesRouter } from './stylesRouter'

// Hands the change's own promise back, so the handlers still wait for the write and return its
// result, without any page to notify.
vi.mock('../../ipc/push', () => ({ notifyStylesChanged: (change: Promise<unknown>) => change }))

const context = { senderId: 1 }
const list = async () => stylesRouter.list.handle([], context)
const ids = async () => (await list()).map(({ id }) => id)
const save = async (input: StyleInput) => stylesRouter.upsert.handle([input], context)
const remove = async (id: string) => stylesRouter.remove.handle([id], context)
const stored = () => JSON.parse(readFileSync(stylesFile, 'utf8')) as { id: string }[]

beforeEach(() => writeFileSync(stylesFile, '[]'))

test('recommended styles come first, then by category and by name', async () => {
	expect((await ids()).join(' ')).toBe(
		'cinematic documentary anime golden_age_2d handdrawn_pastoral luminous_skyscape western_cartoon ink_wash ' +
			'guofeng_modern wuxia synthwave western americana_retro cyberpunk hk_cinema k_drama republican_era ' +
			'symmetric_pastel vintage_film concept_art manga cgi_feature stop_motion oil_painting watercolor gongbi ' +
			'dark_fantasy noir comic_book pixel_art storybook surreal',
	)
	await save({ id: 'mine', name: 'Aa', category: 'genre', isRecommended: true })
	await save({ id: 'last', name: 'Aa' })
	const own = await ids()
	// Both styles are called "Aa", so the flag and the category decide: `mine` lands among the
	// recommended ones, while `last` falls back to `custom` and ends the list.
	expect(own.indexOf('mine')).toBe(own.indexOf('synthwave') + 1)
	expect(own.at(-1)).toBe('last')
})

test('a style that is saved again keeps what the input leaves out, and its place in the file', async () => {
	const first = await save({ id: '', name: 'Dusk', tags: ['warm'], useCoverAsRef: true })
	await save({ name: 'Other' })
	const again = await save({ id: first.id, name: 'Dawn', description: '' })
	// Spreading `first` also demands that `createdAt` survives. The empty description is a given
	// value, not one left out.
	expect(again).toEqual({ ...first, name: 'Dawn', description: '', updatedAt: expect.any(String) })
	expect(first).toMatchObject({ category: 'custom', isRecommended: false, builtin: false })
	// "Other" was saved in between, so index 0 shows that the entry was replaced where it stood,
	// not appended again.
	expect(stored().map(({ id }) => id)[0]).toBe(first.id)
	expect(stored()).toHaveLength(2)
})

test('an own style stands in the place of a built-in one until it is removed', async () => {
	const nameOfNoir = async () => (await list()).find(({ id }) => id === 'noir')?.name
	await save({ id: 'noir', name: 'My noir' })
	expect(await nameOfNoir()).toBe('My noir')
	await remove('noir')
	expect(await nameOfNoir()).toBe('Film Noir')
	expect(await list()).toHaveLength(32)
})

test('what does not fit in an edited file is passed over, and styles saved at once all stay', async () => {
	// The first two entries lack an id or a name and vanish; the third survives with its unusable
	// fields reset or left out.
	const broken = [
		null,
		{ id: 'a' },
		{ id: 'b', name: 'B', category: '', tags: ['a', '', 3], nameEn: 7, isRecommended: 1 },
	]
	writeFileSync(stylesFile, JSON.stringify(broken))
	expect((await list()).at(-1)).toEqual({
		id: 'b',
		name: 'B',
		category: 'custom',
		tags: ['a'],
		useCoverAsRef: false,
		isRecommended: false,
		builtin: false,
	})
	await Promise.all(['1', '2', '3'].map((name) => save({ name })))
	// Three new styles plus `b` make four; the two unreadable entries were not written back.
	expect(stored()).toHaveLength(4)
})
