/*
 * Checks which aspect ratio a composite gets from its saved choice and its films, and which
 * sources at work hold up a picture or a film.
 */
import { expect, test } from 'vitest'
import type { NodeData } from '#shared'
import { registerNodes } from '..'
import { compositeRatio, type FilmRatios, refuseIncomplete } from './compositeInputs'

registerNodes()

const node = (type: string, data: NodeData = {}) => {
	return { id: 'c', type, label: type, x: 0, y: 0, width: 1, height: 1, layerId: 'l', data }
}

// By quotient, 4:3 is as far from 16:9 as from 1:1, and the wider one is expected. In the last row
// the choice stands although the clip differs, because only a storyboard can overrule a choice
// with `ratioBeside`.
test.each<[ratio: string, data: NodeData, beside?: FilmRatios]>([
	['9:16', { ratio: '9:16' }],
	['16:9', { ratio: '9:16' }, { storyboard: '16:9', firstClip: '1:1' }],
	['16:9', { ratio: '9:16' }, { storyboard: '21:9' }],
	['16:9', { ratio: '9:16' }, { storyboard: '4:3' }],
	['1:1', { ratio: '1:1' }, { storyboard: '16:9' }],
	['9:16', { ratio: '9:16', ratioBeside: '16:9' }, { storyboard: '16:9' }],
	['16:9', { ratio: '1:1', ratioBeside: '9:16' }, { storyboard: '16:9' }],
	['1:1', { ratio: '9:16' }, { firstClip: '1:1' }],
	['9:16', { ratio: '9:16', ratioBeside: '16:9' }, { firstClip: '1:1' }],
])('a film is %s where the node says %o and the shots are %o', (ratio, data, beside = {}) => {
	expect(compositeRatio(node('video_composite', data), beside)).toBe(ratio)
})

// The label of each node is its type, so the error has to name the source at work.
test.each([
	['gen_music', 'concat', true],
	['gen_music', 'grid', false],
	['image', 'grid', true],
	['image', 'concat', false],
] as const)('a %s at work holds up a %s: %s', (type, mode, isRefused) => {
	const compose = () => refuseIncomplete([node('video'), node(type, { status: 'active', jobId: 'j' })], mode)
	if (isRefused) expect(compose).toThrow(type)
	else expect(compose).not.toThrow()
})
