/*
 * Tests how accounts are shown, chosen and matched with earlier outcomes. The table runs each set
 * of node data through `publishSettings` and compares shown with chosen accounts, and the last
 * test covers one person with several accounts.
 */
import { expect, test } from 'vitest'
import type { PublishAccount, PublishPlatform } from '#shared'
import { publishSettings } from './publishData'
import { chosenAccounts, shownAccounts, sortByOutcome, withoutRepeats } from './publishTargets'

const account = (id: string, platform: PublishPlatform, tags: string[] = [], person = '') =>
	({
		...{ id, platform, label: id, tags, status: 'logged_in' },
		profile: { platform, accountId: person, username: id, profileUrl: '' },
	}) as PublishAccount
const accounts = [
	account('a', 'douyin', ['travel']),
	account('b', 'bilibili', ['travel', 'food']),
	account('c', 'rednote', ['food']),
	account('d', 'douyin'),
]
/**
 * Joins the ids in the order found, so the expectations check order too: picked accounts come as
 * picked, "dc".
 */
const idsOf = (found: readonly PublishAccount[]) => found.map(({ id }) => id).join('')

test.each([
	['nothing chosen: all to pick from', {}, 'abcd', ''],
	['a tag', { targetTags: ['travel'] }, 'ab', 'ab'],
	['a tag at one platform', { targetTags: ['food', 'travel'], platforms: ['bilibili'] }, 'b', 'b'],
	[
		'picked ones stay in sight, and only they get it',
		{ publishAccounts: ['d', 'c'], targetTags: ['travel'] },
		'abcd',
		'dc',
	],
	['picked, but removed since', { publishAccounts: ['x'] }, 'abcd', ''],
])('%s', (_case, data, shown, chosen) => {
	const settings = publishSettings({ data })
	expect(idsOf(shownAccounts(settings, accounts))).toBe(shown)
	expect(idsOf(chosenAccounts(settings, accounts))).toBe(chosen)
})

test('somebody who has signed in twice gets one post, and none where the other entry has it', () => {
	const twice = [
		account('a', 'douyin', [], 'mei'),
		account('b', 'douyin', [], 'mei'),
		account('c', 'bilibili', [], 'mei'),
	]
	expect(idsOf(withoutRepeats(twice))).toBe('ac')
	// With the first entry signed out, the second one stands for the person.
	expect(idsOf(withoutRepeats([{ ...twice[0]!, status: 'logged_out' }, ...twice.slice(1)]))).toBe('bc')
	// `a` isn't a target but has the post. `b` is the same person at the same platform and counts
	// as posted, while `c` at another platform is still left.
	const { posted, left } = sortByOutcome(twice.slice(1), { a: { ok: true, status: 'ok' } }, twice)
	expect([idsOf(posted), idsOf(left)]).toEqual(['b', 'c'])
})
