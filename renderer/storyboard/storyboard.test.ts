import { expect, test } from 'vitest'
import { translateStored } from '../core/locale'
import { normalizeRatio } from './ratio'
import { EXTRA_SCENE_FIELDS, sceneFieldKind } from './sceneFields'
import { shotStatusLabel } from './shotStatus'

test.each([
	['4:3', '16:9'],
	['1:1', '16:9'],
	['2.35:4', '9:16'],
	['wide', '9:16'],
	[undefined, '9:16'],
])('the ratio %s is shown as %s', (ratio, expected) => {
	expect(normalizeRatio(ratio)).toBe(expected)
})

test('fields and states that plugins bring are shown too', () => {
	expect(EXTRA_SCENE_FIELDS.map(({ key }) => key)).toEqual(['props', 'costume', 'action', 'sfx', 'vfx', 'mood'])
	expect(['sfx', 'weather'].map(sceneFieldKind)).toEqual(['audio', 'descriptive'])
	expect(shotStatusLabel('filmed', translateStored)).toEqual({ lbl: '视频就绪', color: 'var(--primary)' })
	expect(shotStatusLabel('custom', translateStored)).toEqual({ lbl: 'Custom', color: 'var(--muted-foreground)' })
})
