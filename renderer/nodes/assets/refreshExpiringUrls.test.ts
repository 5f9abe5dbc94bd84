// @vitest-environment jsdom
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { NodeData } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setNodes, updateNode, useCanvas } from '../../canvas/store'
import { followExpiringUrls, refreshExpiringUrls } from './refreshExpiringUrls'

const HOUR_MS = 3_600_000
const place = { type: 'image', label: '', x: 0, y: 0, width: 1, height: 1, layerId: '' }
/**
 * Addresses differ only in their signature, so `fresh(old(key))` is what a renewed address looks
 * like, and the host decides which group of requests a file falls into.
 */
const old = (key: string, host = 'bucket') => `https://${host}.example.com/root/${key}?signature=old`
const fresh = (url: string) => url.replace('=old', '=new')

const show = (nodes: Record<string, NodeData>) =>
	setNodes(Object.entries(nodes).map(([id, data]) => ({ ...place, id, data })))
const refresh = () => refreshExpiringUrls(useCanvas.getState().nodes)

/**
 * One entry for each call, holding the files of that call: the outer length counts the calls, the
 * inner ones the size of each batch.
 */
const requests: { url: string; key?: string; endsSoon: boolean }[][] = []
let meanwhile = () => {}
let main: ReturnType<typeof answerPages>

beforeEach(() => {
	requests.length = 0
	meanwhile = () => {}
	// Only `Date` is faked. The clock stands at 0, so an expiry time is simply its distance from
	// now, while `setTimeout` and `setInterval` stay real.
	vi.useFakeTimers({ now: 0, toFake: ['Date'] })
	main = answerPages({
		storage: {
			renewUrls(files) {
				requests.push(files)
				meanwhile()
				// Looking at the first file is enough, because a call never mixes hosts. The call
				// has been recorded by then, so failed ones count too.
				if (files[0]?.url.includes('gone')) throw new Error('No such bucket')
				// Files left out of the answer keep their address, just as those that aren't the
				// bucket's own.
				const own = files.filter(({ url, endsSoon }) => endsSoon && url.includes('=old'))
				return Object.fromEntries(own.map(({ url }) => [url, { url: fresh(url), expiresAt: 9 * HOUR_MS }]))
			},
		},
	})
})

test('an address is renewed wherever the node holds it; what was generated or changed since stays', async () => {
	// The first isn't a web address and is never sent. The second is sent, but gets no answer.
	const others = ['vellora-asset://asset/result.png', 'https://elsewhere.example.com/a.png']
	const data = { storageKey: 'b.png', imageUrl: others[0], fileIds: ['result.png', 'b.png', 'a.png'] }
	show({ node: { ...data, assetUrls: [...others, old('b.png'), old('a.png')] } })
	// Runs after the files were sent and before the answer is applied, so a renewal that wrote
	// back the old node would lose this label.
	meanwhile = () => updateNode('node', { label: 'written meanwhile' })
	await refresh()
	expect(nodeById('node')).toMatchObject({ label: 'written meanwhile' })
	expect(nodeById('node')?.data).toEqual({
		...data,
		assetUrls: [...others, fresh(old('b.png')), fresh(old('a.png'))],
		urlExpiresAt: 9 * HOUR_MS,
	})
})

// With the clock at 0 the limit is one hour: two hours lie beyond it, `HOUR_MS - 1` doesn't.
// `null` means no expiry, and a missing time counts as ending soon.
test.each([
	['never', null, false],
	['in two hours', 2 * HOUR_MS, false],
	['within the hour', HOUR_MS - 1, true],
	['at an unknown time', undefined, true],
])(
	'an address that ends %s is asked about at the start and after each change of the buckets',
	async (_, end, endsSoon) => {
		const data = { storageKey: 'a.png', imageUrl: old('a.png'), urlExpiresAt: end }
		show({ node: data })
		onTestFinished(followExpiringUrls())
		const asked = [expect.objectContaining({ url: old('a.png'), key: 'a.png', endsSoon })]
		await vi.waitFor(() => expect(requests).toEqual([asked]))
		const renewed = { ...data, imageUrl: fresh(old('a.png')), urlExpiresAt: 9 * HOUR_MS }
		await vi.waitFor(() => expect(nodeById('node')?.data).toEqual(endsSoon ? renewed : data))
		// The move alone asks for nothing, since the id is already in `checked` and the address no
		// longer ends soon. The push empties that set, which leads to the second request.
		updateNode('node', { x: 5 })
		main.push('storage:changed')
		await vi.waitFor(() => expect(requests).toHaveLength(2))
	},
)

test('many are signed together; a bucket that fails keeps no other from it', async () => {
	const many = Array.from({ length: 450 }, (_, index) => `${index}.png`)
	const nodes = Object.fromEntries(many.map((key) => [key, { storageKey: key, imageUrl: old(key) }]))
	const lost = { storageKey: 'x.png', imageUrl: old('x.png', 'gone') }
	show({ lost, ...nodes })
	await refresh()
	// The failing host comes first with its single file. The other 450 are split into 200, 200 and
	// 50.
	expect(requests.map(({ length }) => length)).toEqual([1, 200, 200, 50])
	expect(nodeById('lost')?.data).toEqual(lost)
	expect(nodeById('449.png')?.data?.imageUrl).toBe(fresh(old('449.png')))
})
