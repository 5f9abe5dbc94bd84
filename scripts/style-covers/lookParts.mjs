/*
 * Provides the building blocks of a look: palettes, scene props and small functions of a pixel's
 * place. `colors` and `night` lay changes over one shared palette, while `litWindows` and `neon`
 * answer for a single point. `rain`, `seal` and `hung` pass such answers to `overlay` as shares.
 * Places are picture coordinates, where `u` grows to the right and `v` upwards.
 */
import { overlay } from './effects.mjs'
import { noise } from './scene.mjs'

const DAY = {
	sky: '#ffffff',
	ridge0: '#7f96bb',
	ridge1: '#64809f',
	ridge2: '#4d6e74',
	water: '#4a7ca0',
	grass: '#6f9a4c',
	path: '#cdb385',
	coat: '#c8372f',
	scarf: '#f0c04a',
	hair: '#2b1d1a',
	boots: '#3a2a26',
	canopyA: '#d8493b',
	canopyB: '#f3e9d6',
	metal: '#33343d',
	lamp: '#ffe9ae',
	leaves: '#4d8440',
	trunk: '#6f4f3a',
	wall: '#e6d8bd',
	roof: '#9c4a3c',
	window: '#ffd98a',
}
export const colors = (changes) => ({ ...DAY, ...changes })
/**
 * `plant` has to be a key of `PLANTS` and `horizon` a key of `RIDGES`. A `roof` other than
 * 'curved' gives straight eaves.
 */
export const PLAIN = { plant: 'round', horizon: 'mountains', roof: 'flat' }
export const night = (changes) =>
	colors({
		grass: '#27353a',
		path: '#3b4048',
		water: '#0e1626',
		wall: '#3c4150',
		roof: '#232733',
		leaves: '#1d2d30',
		trunk: '#1c1a20',
		...changes,
	})

/** Turns the mountains into houses. Returns the colour of a lit window, or `undefined` beside the windows. */
export const litWindows =
	(hues, share = 0.34) =>
	(part, { u, v }) => {
		if (!part.startsWith('ridge')) return undefined
		const size = { ridge0: 0.017, ridge1: 0.022, ridge2: 0.03 }[part]
		const [column, row] = [Math.floor(u / size), Math.floor(v / (size * 1.3))]
		const [inX, inY] = [u / size - column, v / (size * 1.3) - row]
		const chance = noise(column * 7.3 + 0.5, row * 3.7 + 0.5)
		// The 900 keeps the index from going negative left of the centre: column -79 with row -2
		// gives 815 before the remainder.
		return inX > 0.25 && inX < 0.8 && inY > 0.25 && inY < 0.75 && chance < share
			? hues[(column + row * 3 + 900) % hues.length]
			: undefined
	}
/** A neon sign: a frame with strokes that look like letters. Returns 1 on its tubes and 0 elsewhere. */
export const neon =
	(left, top, width, height, seed) =>
	({ u, v }) => {
		const [x, y] = [(u - left) / width, (top - v) / height]
		if (x < -0.05 || x > 1.05 || y < -0.03 || y > 1.03) return 0
		const frame = Math.min(
			Math.abs(x),
			Math.abs(1 - x),
			(Math.abs(y) * height) / width,
			(Math.abs(1 - y) * height) / width,
		)
		// Stacks square cells as wide as the sign, one letter in each, so a sign four times as
		// high as wide has four.
		const cell = Math.floor((y * height) / width)
		const [cx, cy] = [x, (y * height) / width - cell]
		const bar = (n) => Math.abs(cy - (0.22 + 0.19 * n)) < 0.05 && cx > 0.2 + 0.12 * noise(cell + n, seed) && cx < 0.8
		const post = Math.abs(cx - (0.3 + 0.4 * noise(cell * 3 + 0.5, seed + 0.5))) < 0.05 && cy > 0.15 && cy < 0.85
		return frame < 0.045 || bar(0) || (noise(cell + 0.5, seed) > 0.4 && bar(1.6)) || bar(3) || post ? 1 : 0
	}
export const rain = (amount, length = 0.13) =>
	overlay('#dfe9ff', ({ u, v }) => {
		const lane = Math.floor((u + v * 0.12) * 150)
		// The noise shifts each lane's streaks so they don't line up. `%` keeps a negative sign,
		// hence the `Math.abs` below. A length of 0.13 covers about 0.08 of `v`.
		const along = (v * 1.6 + noise(lane + 0.5, 3.5) * 9) % 1
		return noise(lane * 1.7 + 0.5, Math.floor(v * 1.6 + noise(lane + 0.5, 3.5) * 9)) > 0.62 && Math.abs(along) < length
			? amount
			: 0
	})
export const seal = (u0 = 0.98, v0 = -0.62) =>
	overlay('#b3261e', ({ u, v }) => {
		const [x, y] = [Math.abs(u - u0) / 0.085, Math.abs(v - v0) / 0.085]
		if (Math.max(x, y) > 1) return 0
		const carved =
			Math.max(x, y) < 0.82 && (Math.abs(x - 0.4) < 0.09 || Math.abs(y - 0.05) < 0.08 || Math.abs(y - 0.6) < 0.08)
		return carved ? 0.05 : 0.93
	})
/** Shapes of cotton before the sky, each on its thread: its place, its discs and its colour. */
export const hung = (shapes) => (picture, scene) => {
	for (const [left, top, discs, color] of shapes) {
		const depthAt = (u, v) => Math.max(...discs.map(([x, y, r]) => r - Math.hypot(u - left - x, v - top - y)))
		const isIn = (u, v) => depthAt(u, v) + (noise(u * 60, v * 60) - 0.5) * 0.016 > 0
		const before = (hue, share) => overlay(hue, ({ part, u, v }) => (part === 'sky' ? share(u, v) : 0))(picture, scene)
		// The shadow, shifted right and down, and the thread come before the shape, whose share of
		// 1 then covers them. The darker lower edge has to come last.
		before('#14262e', (u, v) => (isIn(u - 0.02, v + 0.025) ? 0.4 : 0))
		before('#e9dcc0', (u, v) => (v > top && Math.abs(u - left) < 0.0025 ? 0.8 : 0))
		before(color, (u, v) => (isIn(u, v) ? 1 : 0))
		before('#8b7357', (u, v) => (isIn(u, v) && v < top ? Math.max(0, 0.3 - 5 * depthAt(u, v)) : 0))
	}
}
