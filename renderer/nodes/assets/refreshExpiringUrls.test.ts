// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import type { NodeData } from '#shared'
import { answerPages } from '../../../tests/answerPages'
import { nodeById, setNodes, updateNode, useCanvas } from '../../canvas/store'
import { refreshExpiringUrls } from './refreshExpiringUrls'

const HOUR_MS = 3_600_000
const place = { type: 'image', label: '', x: 0, y: 0, width: 1, height: 1, layerId: '' }
const old = (key: string) => `https://bucket.example.com/root/${key}?signature=old`
const fresh = (key: string) => `https://cdn.example.com/root/${key}`

const show = (nodes: Record<string, NodeData>) =>
	setNodes(Object.entries(nodes).map(([id, data]) => ({ ...place, id, data })))
const refresh = () => refreshExpiringUrls(useCanvas.getState().nodes)

type Request = { configId?: string; keys: string[] }
const requests: Request[] = []
let meanwhile = () => {}

beforeEach(() => {
	requests.length = 0
	meanwhile = () => {}
	vi.useFakeTimers({ now: 0, toFake: ['Date'] })
	answerPages({
		storage: {
			signGetMany(request) {
				requests.push(request)
				meanwhile()
				if (request.configId === 'gone') throw new Error('No such bucket')
				return { urls: Object.fromEntries(request.keys.map((key) => [key, fresh(key)])), expiresAt: null }
			},
		},
	})
})

test('the address is renewed wherever the node holds it; what was generated or changed since stays', async () => {
	const result = 'vellora-asset://asset/result.png'
	const urls = [result, old('b c.png'), old('a.png')]
	const data = { storageKey: 'b c.png', imageUrl: result, assetUrls: urls, fileIds: ['result.png', 'b c.png', 'a.png'] }
	show({ node: data })
	meanwhile = () => updateNode('node', { label: 'written meanwhile' })
	await refresh()
	expect(nodeById('node')).toMatchObject({ label: 'written meanwhile' })
	expect(nodeById('node')?.data).toEqual({
		...data,
		assetUrls: [result, fresh('b c.png'), fresh('a.png')],
		urlExpiresAt: null,
	})
})

test.each([
	['never', null, 0],
	['in two hours', 2 * HOUR_MS, 0],
	['within the hour', HOUR_MS - 1, 1],
	['at an unknown time', undefined, 1],
])('an address that ends %s', async (_, urlExpiresAt, count) => {
	show({ node: { storageKey: 'a.png', imageUrl: old('a.png'), urlExpiresAt } })
	await refresh()
	expect(requests).toHaveLength(count)
})

test('many are signed together, each with its own bucket; one that fails keeps no other from it', async () => {
	const many = Array.from({ length: 450 }, (_, index) => `${index}.png`)
	const nodes = Object.fromEntries(many.map((key) => [key, { storageKey: key, imageUrl: old(key) }]))
	const lost = { storageKey: 'x.png', storageConfigId: 'gone', imageUrl: old('x.png') }
	show({ lost, ...nodes })
	await refresh()
	expect(requests.map(({ configId, keys }) => [configId, keys.length])).toEqual([
		['gone', 1],
		[undefined, 200],
		[undefined, 200],
		[undefined, 50],
	])
	expect(nodeById('lost')?.data).toEqual(lost)
	expect(nodeById('449.png')?.data?.imageUrl).toBe(fresh('449.png'))
})
