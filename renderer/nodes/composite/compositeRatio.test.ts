/*
 * Runs `compositeRatio` over a table: each row has the expected ratio, the data saved in the node
 * and, in all rows but the first, a ratio that is passed as the second argument.
 */
import { expect, test } from 'vitest'
import type { NodeData } from '#shared'
import { compositeRatio } from './compositeInputs'

test.each<[ratio: string, data: NodeData, filmRatio?: string]>([
	['9:16', { ratio: '9:16' }],
	['16:9', { ratio: '9:16' }, '16:9'],
	['16:9', { ratio: '9:16' }, '21:9'],
	['1:1', { ratio: '1:1' }, '16:9'],
	['9:16', { ratio: '9:16', ratioBeside: '16:9' }, '16:9'],
	['16:9', { ratio: '1:1', ratioBeside: '9:16' }, '16:9'],
])('a film is %s where the node says %o and the shots are %s', (ratio, data, filmRatio) => {
	const node = { id: 'c', type: 'video_composite', label: '', x: 0, y: 0, width: 1, height: 1, layerId: 'l', data }
	expect(compositeRatio(node, filmRatio)).toBe(ratio)
})
