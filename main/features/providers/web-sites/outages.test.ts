// @vitest-environment jsdom
import { writeFile } from 'node:fs/promises'
import { beforeEach, expect, test, vi } from 'vitest'
import { TemporaryError } from '#ai'
import { isOutage } from '#shared'
import { setDesktop } from '../../../core/desktop'
import { providerSessionsFile } from '../../../core/paths'
import type { Shell, WebPage } from '../../../shell'
import { accountsOf } from '../sessions/accountStore'
import { runPageTask, type SitePage, SiteUnreachableError } from '../sessions/pageTasks'
import { makePicture } from './makePicture'
import { downloadResult, type Result } from './media'
import type { ComposerTools } from './sendOrder'
import { notFollowed, orderFromSite } from './siteOrder'

/**
 * Hoisted, because `vi.mock` factories run before the imports and the one below needs the clock by
 * then.
 */
const clock = vi.hoisted(() => ({
	now: 0,
	/** How long the computer sleeps during the next pause. */
	sleepMs: 0,
	// Moves the clock forward instead of waiting. A planned sleep is added to one pause and then
	// cleared, so later pauses last as long as asked. It names `clock` and not `this`, because it
	// is handed out without its object.
	async pause(ms: number) {
		clock.now += ms + clock.sleepMs
		clock.sleepMs = 0
	},
}))
vi.mock('node:timers/promises', () => ({ default: { setTimeout: clock.pause }, setTimeout: clock.pause }))
/** The tests have no windows, so nothing is sent to pages. */
vi.mock('../../../ipc/push')

const MINUTE = 60_000
const LONG_SLEEP = 600 * MINUTE
/**
 * Hides the global `URL` in this module alone. `load` in `media.ts` still parses the referrer with
 * the real one.
 */
const URL = 'https://site/'

/**
 * A page that never reports being closed, since `closed` stays pending.
 */
const page = {
	url: URL,
	closed: new Promise<void>(() => {}),
	load: vi.fn(async () => {}),
	run: vi.fn(async () => undefined as unknown),
	close: async () => {},
}
const fetchFile = vi.fn(async () => new Response('\x89PNG'))
const profile = { hidden: async () => page as unknown as WebPage, fetch: fetchFile }

beforeEach(() => {
	clock.now = 0
	// Time measured with `performance.now()` includes the pretended sleep, as a limit based on
	// that clock would notice.
	vi.spyOn(performance, 'now').mockImplementation(() => clock.now)
	setDesktop({ profiles: { of: () => profile } } as unknown as Shell)
})

test('a computer that sleeps while a site loads, or makes a picture, loses neither', async () => {
	// The next pause lasts ten hours more, 1,200 times the 30 seconds that `until` is given.
	clock.sleepMs = LONG_SLEEP
	page.run.mockResolvedValueOnce(false).mockResolvedValueOnce(false).mockResolvedValueOnce(true)
	const work = (site: SitePage<unknown>) => site.until(30_000, () => true)
	expect(await runPageTask({ accountId: 'a', url: URL, tools: () => ({}), work })).toBe(true)

	clock.sleepMs = LONG_SLEEP
	// The fake tools below follow `isSent`: once it is true, the composer reads as empty and the
	// newest entry changes from "false" to "true".
	const sending = { isSent: false, begin: async () => {} }
	let looks = 0
	const tools = {
		writtenIn: () => (sending.isSent ? '' : 'a cat'),
		newestEntry: () => String(sending.isSent),
		// Reads before the sending aren't counted. Of those after it, the first two find nothing
		// and the third finds the picture, so `makePicture` has to pause in between. At 640 pixels
		// the picture exceeds `FULL_WIDTH`, so it is taken without a click.
		pictures: () => (sending.isSent && ++looks > 2 ? [{ src: 'https://site/cat.png', naturalWidth: 640 }] : []),
		...{ composer: () => undefined, holderOf: () => undefined, revealPictures: () => {}, seen: () => '' },
	}
	const site = {
		...{ accountId: 'a', url: URL, type: async () => {}, until: async () => true, pause: clock.pause },
		// Calls the function right here with the fake tools as its first argument, so it can share
		// `sending` and `looks` with the test.
		run: async (run: (...args: unknown[]) => unknown, ...args: unknown[]) => run(tools, ...args),
	} as unknown as SitePage<ComposerTools>
	const press = async () => {}
	const order = { site: 'Doubao', text: 'a cat', references: 0, usualHosts: [], sending, press } as const
	expect(await makePicture(site, order)).toMatchObject({ url: 'https://site/cat.png' })
})

test('what a site has made is fetched though the network is gone for minutes, and is given up soon when it is refused', async () => {
	const result: Result = { accountId: 'a', site: 'Doubao', kind: 'image', url: `${URL}cat.png`, referrer: URL }
	fetchFile.mockImplementation(async () => {
		// The delays of 2, 4, 8 and then 15 seconds bring tries at 0, 2, 6, 14, 29 seconds and so
		// on. The one at 239 seconds still fails, and the one at 254 succeeds, within the 300
		// seconds of patience.
		if (clock.now < 4 * MINUTE) throw new Error('net::ERR_INTERNET_DISCONNECTED')
		// Bytes and not a string, because `Response` encodes text as UTF-8. That would turn 0x89
		// into two bytes, and `sniffImageType` would find no PNG.
		return new Response(Uint8Array.from([0x89, 0x50, 0x4e, 0x47]))
	})
	expect(await downloadResult(result)).toMatchObject({ mimeType: 'image/png' })
	const since = clock.now
	fetchFile.mockImplementation(async () => new Response('', { status: 404 }))
	// The last try comes after 29 seconds, the first one past the 20 seconds for refusals.
	// `downloadResult` wraps even a refusal in a `TemporaryError` when it gives up.
	await expect(downloadResult(result)).rejects.toThrow(TemporaryError)
	expect(clock.now - since).toBeLessThan(MINUTE)
})

test('a site that can’t be reached is asked for long, and one that shows no order is for people to look at', async () => {
	page.load.mockRejectedValueOnce(new Error('page load failed: net::ERR_INTERNET_DISCONNECTED'))
	const task = { accountId: 'b', url: 'https://site/chat/1', tools: () => ({}), work: async () => {} }
	// Turns the rejection into a value, as the same error is needed again for its message.
	const outage = await runPageTask(task).catch((error) => error)
	expect(outage).toBeInstanceOf(SiteUnreachableError)
	// `isOutage` judges the message alone, so the errors first pass through `notFollowed`, which
	// words them for people.
	const messageOf = async (error: unknown) => (await notFollowed({ site: 'Doubao', accountId: 'b' }, error)).message
	expect(isOutage(await messageOf(outage))).toBe(true)
	expect(isOutage(await messageOf(new Error('No composer')))).toBe(false)
})

test('what nobody wants any more by its turn is held against no account, and asked of no other', async () => {
	const cookieHeaderEnc = Buffer.from('who=mei').toString('base64')
	// Two accounts that are logged in, so that there is a second one to turn to if the first were
	// blamed.
	const accounts = ['q', 'q#2'].map((providerId) => ({ providerId, status: 'logged_in', cookieHeaderEnc }))
	await writeFile(providerSessionsFile, JSON.stringify(accounts))
	const begin = vi.fn(async () => {
		throw new Error('The shot was changed')
	})
	const order = orderFromSite({
		context: { providerId: 'q', type: 'qwen-web', apiKey: '' },
		...{ site: 'Qwen', media: 'video', url: URL, tools: () => ({}), parked: 'None left', options: { begin } },
		work: (_page, sending) => sending.begin(),
	})
	// Anchored at both ends, so the error must arrive with its own message and nothing wrapped
	// around it.
	await expect(order).rejects.toThrow(/^The shot was changed$/)
	// A second call would mean that the other account was asked too.
	expect(begin).toHaveBeenCalledOnce()
	expect((await accountsOf('q')).map(({ status }) => status)).toEqual(['logged_in', 'logged_in'])
})
