/*
 * Checks how ratios, scene fields and shot states are shown, including values that the app has no
 * entry for.
 */
import { expect, test } from 'vitest'
import { translateStored } from '../core/locale'
import { shapeOf } from './ratio'
import { sceneFieldKind } from './sceneFields'
import { shotStatusLabel } from './shotStatus'

// A ratio that can't be parsed, or whose height is 0, falls back to 9:16.
test.each([
	['4:3', 4 / 3],
	['2.35:1', 2.35],
	['wide', 9 / 16],
	['16:0', 9 / 16],
])('pictures of %s are %d times as wide as high', (ratio, expected) => {
	expect(shapeOf(ratio)).toBe(expected)
})

test('fields and states that plugins bring are shown too', () => {
	expect(['sfx', 'weather'].map(sceneFieldKind)).toEqual(['audio', 'descriptive'])
	expect(shotStatusLabel('filmed', translateStored)).toEqual({ lbl: '视频就绪', color: 'var(--primary)' })
	expect(shotStatusLabel('custom', translateStored)).toEqual({ lbl: 'Custom', color: 'var(--muted-foreground)' })
})
