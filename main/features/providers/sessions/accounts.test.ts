import { writeFile } from 'node:fs/promises'
import { expect, test, vi } from 'vitest'
import { providerSessionsFile } from '../../../core/paths'
import { accountIdFor, accountNumber, isAccountOf } from './accountIds'
import { accountsOf, type ProviderSessionRecord, quotaParkedUntil, toSessionView } from './accountStore'
import { markQuotaExhausted, unusableAccountError, usableAccounts } from './accounts'

/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../../ipc/push')

const store = (...records: Partial<ProviderSessionRecord>[]) =>
	writeFile(providerSessionsFile, JSON.stringify(records.map((record) => ({ encrypted: false, ...record }))))

const cookieHeaderEnc = Buffer.from('who=mei').toString('base64')
const now = new Date(2026, 2, 5, 12).getTime()

test('accounts are numbered, and used in that order', async () => {
	expect([accountIdFor('p', 0), accountIdFor('p', 2)]).toEqual(['p', 'p#3'])
	expect(['p', 'p#7', 'p#1', 'p#x'].map(accountNumber)).toEqual([1, 7, 1, 1])
	expect(['p', 'p#2', 'pq', 'q'].filter((id) => isAccountOf('p', id))).toEqual(['p', 'p#2'])
	await store({ providerId: 'p#10' }, { providerId: 'p#2' }, { providerId: 'p' }, { providerId: 'q' })
	expect((await accountsOf('p')).map(({ providerId }) => providerId)).toEqual(['p', 'p#2', 'p#10'])
})

test('an account without quota rests until a little after the next midnight', () => {
	const minutes = (day: number, hour: number, minute: number) => new Date(2026, 2, day, hour, minute).getTime()
	expect(quotaParkedUntil(minutes(5, 23, 59))).toBe(minutes(6, 0, 5))
	expect(quotaParkedUntil(minutes(6, 0, 1))).toBe(minutes(7, 0, 5))
})

test.each<[string, Partial<ProviderSessionRecord>[], number, string]>([
	['nobody has signed in', [], 0, 'No account has ever been signed in for "p"'],
	['cookies are gone', [{}], 0, 'The saved sign-in has expired'],
	['the quota is used up', [{ cookieHeaderEnc, quotaExhaustedAt: now - 1 }], 0, 'None left'],
	[
		'the quota ended while the clock was years ahead',
		[{ cookieHeaderEnc, quotaExhaustedAt: now + 1e11 }],
		1,
		'None left',
	],
	['all are switched off', [{ cookieHeaderEnc, disabled: true }], 0, 'All accounts are switched off'],
	['yesterday the quota was used up', [{ cookieHeaderEnc, quotaExhaustedAt: now - 86_400_000 }], 1, 'None left'],
	['no songs are left', [{ cookieHeaderEnc, quotaExhaustedAt: { music: now - 1 } }], 0, 'None left'],
	['songs are left, but no pictures', [{ cookieHeaderEnc, quotaExhaustedAt: { image: now - 1 } }], 1, 'None left'],
])('which accounts can make a song when %s', async (_, records, count, why) => {
	await store(...records.map((record) => ({ providerId: 'p', ...record })))
	expect(await usableAccounts('p', 'music', now)).toHaveLength(count)
	expect((await unusableAccountError('p', 'None left')).message).toContain(why)
})

test('a mark of an older release counts for all kinds, also when one of them is marked anew', async () => {
	await store({ providerId: 'p', cookieHeaderEnc, quotaExhaustedAt: now - 2 })
	await markQuotaExhausted('p', 'image', now - 1)
	const [account] = await accountsOf('p')
	expect(account?.quotaExhaustedAt).toEqual({ image: now - 1, video: now - 2, music: now - 2 })
	expect(toSessionView(account!, now)).toMatchObject({ parked: ['image', 'video', 'music'] })
})
