/*
 * Pins the numbers that the edge formulas give for curves, their control points and straight
 * lines, with hand-picked ends.
 */
import { expect, test } from 'vitest'
import { edgeControlPoints, edgeCurveMidpoint, edgeCurvePath, edgeGeometry } from './edgeGeometry'

const at = (x: number, y: number) => ({ x, y })

test('an edge leaves on the right and arrives on the left in a curve', () => {
	// The ends are 200 apart, so each control point stands out 200 × 0.45 = 90.
	expect(edgeCurvePath(at(100, 50), at(300, 50))).toBe('M 100 50 C 190 50, 210 50, 300 50')
	expect(edgeCurveMidpoint(at(100, 50), at(300, 50))).toEqual(at(200, 50))
})

test.each([
	['back from the right', at(300, 50), at(100, 50), 'right', at(460, 50)],
	['near ends', at(0, 0), at(50, 0), 'right', at(45, 0)],
	['far ends', at(0, 0), at(1000, 0), 'right', at(220, 0)],
	['far back', at(1000, 0), at(0, 0), 'right', at(1340, 0)],
	['up from the bottom', at(0, 100), at(0, 0), 'bottom', at(0, 180)],
] as const)('control points stand out from the side: %s', (_, start, end, side, cp1) => {
	// "Back from the right" bends by 90 plus a detour of 200 × 0.35 = 70, so 300 becomes 460. "Far
	// back" reaches both caps, 220 + 120.
	expect(edgeControlPoints(start, end, side).cp1).toEqual(cp1)
})

test('a straight edge carries its label in the middle', () => {
	const box = (x: number, y: number) => ({ x, y, width: 100, height: 100 })
	const { pathStr, midpoint } = edgeGeometry({ style: 'straight' }, box(0, 0), box(300, 100))
	expect(pathStr).toBe('M 100 50 L 300 150')
	expect(midpoint).toEqual(at(200, 100))
})
