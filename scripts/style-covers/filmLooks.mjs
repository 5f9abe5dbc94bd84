/*
 * Describes how to light, colour and finish one common scene as different kinds of film. Each look
 * combines settings for the scene, such as props, colours, sky and fog, with a list of effects
 * that change the finished picture in place. The order in a list matters, since an effect works on
 * what the ones before it have left: what is drawn before `glow` or `grade` is lit and tinted with
 * the rest, and what is drawn after stays crisp. The shapes are formulas in `u` and `v`, which run
 * to about ±1.33 sideways and ±1 upwards at 1280 × 960 pixels.
 */
import {
	bars,
	clamp,
	glow,
	grade,
	grain,
	margin,
	outlines,
	overlay,
	shallowFocus,
	strokes,
	vignette,
} from './effects.mjs'
import { colors, litWindows, neon, night, PLAIN, rain } from './lookParts.mjs'
import { cloudy, noise } from './scene.mjs'

/** The looks of films and film posters. */
export const FILM_LOOKS = {
	cinematic: {
		props: PLAIN,
		colors: colors({
			grass: '#41503c',
			path: '#7b6a4f',
			leaves: '#33483a',
			water: '#1e3a48',
			ridge0: '#35566a',
			ridge1: '#27434f',
			ridge2: '#1b3139',
			wall: '#8b7d69',
			coat: '#a5322a',
		}),
		sky: ['#12303f', '#f0a35e'],
		sun: { color: '#ffd9a0', halo: 0.75 },
		light: { sun: '#ffb063', sky: '#3d6a80', lamp: 0.9, rim: 0.9 },
		fog: { color: '#c98d62', amount: 0.75 },
		clouds: { color: '#e89a66', amount: 0.7, from: 0.52 },
		effects: [
			shallowFocus(4),
			glow(0.4, 0.7, 30),
			grade({ contrast: 1.22, saturation: 1.05, dark: '#04121a' }),
			grain(0.05),
			vignette(0.55),
			bars(112),
		],
	},
	documentary: {
		props: { ...PLAIN, horizon: 'city' },
		colors: colors({
			grass: '#73834f',
			path: '#a8987f',
			leaves: '#55713f',
			coat: '#a83b2e',
			scarf: '#d2a544',
			canopyA: '#2f4a63',
			canopyB: '#38566f',
			water: '#7d97a6',
			ridge0: '#a9b3bd',
			ridge1: '#a08f86',
			ridge2: '#8a7568',
			wall: '#c9b596',
			roof: '#8d5641',
		}),
		sky: ['#9fbcd3', '#e6e7e2'],
		light: { sun: '#8a7c66', sky: '#989fa8' },
		fog: { color: '#d3d9dc', amount: 0.5 },
		clouds: { color: '#f2f2f0', amount: 0.8 },
		surface: litWindows(['#5d6a74', '#c9bd9a'], 0.8),
		effects: [
			grade({ saturation: 0.95, contrast: 1.12 }),
			grain(0.07),
			vignette(0.22),
			overlay('#0c0c0c', ({ column, row }) => (Math.min(column, 1280 - column, row, 960 - row) < 20 ? 1 : 0)),
		],
	},
	noir: {
		props: { ...PLAIN, horizon: 'city', plant: 'bare' },
		colors: night({
			grass: '#2c2c2c',
			path: '#777777',
			coat: '#1c1c1c',
			scarf: '#8a8a8a',
			canopyA: '#101010',
			canopyB: '#1a1a1a',
			hair: '#0a0a0a',
			lamp: '#ffffff',
			water: '#161616',
			ridge0: '#3c3c3c',
			ridge1: '#242424',
			ridge2: '#121212',
			wall: '#4a4a4a',
			roof: '#1c1c1c',
			window: '#f4f4f4',
		}),
		sky: ['#0c0c0c', '#6e6e6e'],
		sun: { color: '#f2f2f2', halo: 0.5, size: 0.2 },
		light: { sun: '#1e1e1e', sky: '#2c2c2c', lamp: 2.6, rim: 3 },
		fog: { color: '#8a8a8a', amount: 0.45 },
		surface: litWindows(['#d8d8d8'], 0.16),
		effects: [
			overlay(
				'#ffffff',
				({ u, v, depth }) =>
					0.34 *
					clamp(1 - Math.abs(u + 0.5 - (0.62 - v) * 0.1) / (0.05 + (0.72 - v) * 0.42)) *
					clamp((0.74 - v) * 6) *
					(depth > 3 ? 1 : 0.5),
			),
			grade({ saturation: 0, contrast: 1.55 }),
			overlay('#000000', ({ u, v }) =>
				v > -0.2 && (v * 9 + u * 0.9 + 20) % 1 < 0.36 ? 0.42 * clamp((u + 0.1) * 1.4) : 0,
			),
			rain(0.22),
			glow(0.6, 0.75, 24),
			grain(0.15),
			vignette(0.8),
		],
	},
	k_drama: {
		props: { ...PLAIN, horizon: 'city' },
		colors: colors({
			grass: '#c9c4b0',
			path: '#f0dccb',
			leaves: '#f2a9b8',
			coat: '#e9c9b4',
			scarf: '#f6efe6',
			canopyA: '#f4b8c0',
			canopyB: '#fdeee8',
			water: '#c9cfe0',
			ridge0: '#e9cfd4',
			ridge1: '#dcbcc8',
			ridge2: '#cba9ba',
			wall: '#fbe8d6',
			roof: '#dba79c',
			hair: '#5a3b34',
			trunk: '#8f6a62',
			boots: '#a58478',
			metal: '#9d8c92',
		}),
		sky: ['#c9a4c4', '#ffd8b4'],
		sun: { color: '#fffaf0', halo: 0.9 },
		light: { sun: '#8a6650', sky: '#83767e', lamp: 0.5, rim: 0.4 },
		fog: { color: '#f6cdc0', amount: 0.5 },
		surface: litWindows(['#fff6dc'], 0.35),
		effects: [
			shallowFocus(9, 6.4),
			overlay('#fff6e2', ({ u, v }) => {
				// Draws up to 26 pale discs of blurred light. The first disc that covers a pixel
				// decides its share, so overlapping discs don't add up to a brighter spot. The
				// loop runs for each pixel, so more discs make the look slower.
				for (let disc = 0; disc < 26; disc++) {
					// Place and size depend on the number of the disc alone, so all pixels agree
					// on them. For noise from 0 to 1, `x` lies within ±1.45, slightly beyond the
					// sides, `y` between -0.35 and 1.15, and the radius between 0.04 and 0.11.
					// Different factors and offsets keep the three from moving together.
					const [x, y, r] = [
						noise(disc * 3.1 + 0.5, 1.5) * 2.9 - 1.45,
						noise(disc * 1.7 + 0.5, 7.5) * 1.5 - 0.35,
						0.04 + 0.07 * noise(disc + 0.5, 3.5),
					]
					// Measured in radii, so that 1 is the rim of a disc of any size.
					const away = Math.hypot(u - x, v - y) / r
					// The inside has a flat share of 0.2, and the rim is brighter, as with a lens:
					// at 0.9 radii it is 0.2 + 0.16 × 0.6, about 0.3. Discs centred within 0.3 of
					// the middle are left out, which keeps the centre of the picture mostly free.
					// The loop then goes on to the next disc.
					if (away < 1 && Math.abs(x) > 0.3) return 0.2 + 0.16 * clamp((away - 0.8) * 6)
				}
				// A share of 0 makes `overlay` leave the pixel as it is.
				return 0
			}),
			overlay('#ffd9e0', ({ u, v }) => (noise(u * 34 + v * 12, v * 44) > 0.94 ? 0.9 : 0)),
			glow(0.3, 0.78, 40),
			grade({ dark: '#3a2430', contrast: 1.06, saturation: 1.2 }),
		],
	},
	cyberpunk: {
		props: { ...PLAIN, horizon: 'city', plant: 'bare' },
		colors: night({
			path: '#2b2f4a',
			grass: '#171a30',
			coat: '#1d1f3c',
			scarf: '#ff2fa8',
			canopyA: '#22e6ff',
			canopyB: '#14a8d8',
			lamp: '#ff54c4',
			water: '#0a0b24',
			ridge0: '#3a1d66',
			ridge1: '#241a52',
			ridge2: '#14123a',
			wall: '#252848',
			roof: '#14142e',
			window: '#22e6ff',
			hair: '#0c0a1a',
		}),
		sky: ['#0a0724', '#a01f8c'],
		light: { sun: '#1a2a6a', sky: '#3a2f78', lamp: 2.4, rim: 4 },
		fog: { color: '#c02a9a', amount: 0.45 },
		surface: litWindows(['#22e6ff', '#ff54c4', '#ffe66a', '#8a5cff'], 0.36),
		mirror: 0.9,
		effects: [
			overlay('#ff2fa8', neon(0.86, 0.72, 0.17, 0.74, 3)),
			overlay('#22e6ff', neon(-1.16, 0.5, 0.14, 0.46, 8)),
			overlay('#ffe66a', neon(-0.28, 0.9, 0.5, 0.16, 5)),
			overlay('#22e6ff', ({ u, v, part }) =>
				part === 'path' || part === 'grass' ? 0.45 * clamp(cloudy(u * 9, v * 1.4, 4) * 3 - 1.3) : 0,
			),
			overlay('#ff2fa8', ({ u, v, part }) =>
				part === 'path' || part === 'grass' ? 0.5 * clamp(cloudy(u * 8 + 6, v * 1.2, 4) * 3 - 1.4) * clamp(u + 0.5) : 0,
			),
			rain(0.2),
			glow(1.15, 0.55, 26),
			grade({ contrast: 1.14, saturation: 1.2 }),
			vignette(0.5),
		],
	},
	dark_fantasy: {
		props: { plant: 'bare', horizon: 'peaks', roof: 'curved' },
		colors: night({
			grass: '#2e332c',
			path: '#4c4a40',
			coat: '#7a1a1e',
			scarf: '#8a8470',
			canopyA: '#1c1a1e',
			canopyB: '#26222a',
			lamp: '#b8e07a',
			water: '#1c2624',
			ridge0: '#4a5652',
			ridge1: '#303a38',
			ridge2: '#1c2424',
			wall: '#3a3832',
			roof: '#1a191c',
			window: '#a8d860',
			hair: '#0e0c0d',
		}),
		sky: ['#27322f', '#a3b08a'],
		sun: { color: '#d8e0b8', halo: 0.55, size: 0.3 },
		light: { sun: '#a3a68c', sky: '#7c8a80', lamp: 2.2, rim: 2 },
		fog: { color: '#8a9a80', amount: 0.6 },
		clouds: { color: '#2a3230', from: 0.42, sharp: 4 },
		effects: [
			strokes({ sizes: [22, 11, 6], relief: 0.035, loose: 0.035, long: 2.8 }),
			overlay('#0a0c0c', ({ u, v }) => {
				// Four birds, each given by its centre and half its wingspan. The first spans `u`
				// from 0.13 to 0.27 at a height of 0.76. They come after `strokes`, so the brush
				// doesn't smear them.
				for (const [x, y, s] of [
					[0.2, 0.76, 0.07],
					[0.38, 0.84, 0.05],
					[-0.75, 0.8, 0.06],
					[0.05, 0.9, 0.04],
				]) {
					// Measures from the bird's centre in half wingspans. The absolute value
					// mirrors one wing to the other side, while `b` keeps its sign, because up and
					// down differ.
					const [a, b] = [Math.abs(u - x) / s, (v - y) / s]
					// The wing follows 0.5 · sin(2.6a) - 0.35a: it starts at 0 by the body, rises
					// to about 0.29 at `a` = 0.6 and dips to about -0.09 at the tip. The allowed
					// distance shrinks from about 0.17 to 0.02, so the wing gets thinner outwards.
					if (a < 1 && Math.abs(b - 0.5 * Math.sin(a * 2.6) + a * 0.35) < 0.15 * (1.15 - a)) return 1
				}
				return 0
			}),
			overlay(
				'#9fae92',
				({ u, v, depth }) =>
					clamp(cloudy(u * 1.7, v * 6, 5) * 2.4 - 1 - Math.abs(v + 0.3) * 2.2) * (depth > 4.2 ? 0.7 : 0.3),
			),
			glow(0.5, 0.6),
			grade({ saturation: 0.9, contrast: 1.15 }),
			vignette(0.7),
		],
	},
	hk_cinema: {
		props: { ...PLAIN, horizon: 'city' },
		colors: night({
			grass: '#123a30',
			path: '#2c4a38',
			coat: '#b81f22',
			scarf: '#e0a03a',
			canopyA: '#8f1a1e',
			canopyB: '#b5302a',
			lamp: '#ffca6a',
			water: '#07201c',
			ridge0: '#1f5a48',
			ridge1: '#123f34',
			ridge2: '#0a2a24',
			wall: '#2f5a44',
			roof: '#143026',
			window: '#ffb84a',
			hair: '#0c0c0c',
			leaves: '#0e3a2a',
		}),
		sky: ['#03201c', '#2f7a54'],
		light: { sun: '#1c3a2c', sky: '#3f6a54', lamp: 2.7, rim: 1.6 },
		fog: { color: '#2f7a54', amount: 0.35 },
		surface: litWindows(['#ffc86a', '#ff6a3c'], 0.3),
		effects: [
			overlay('#ff2b2b', neon(0.74, 0.82, 0.2, 0.84, 4)),
			overlay('#ffd04a', neon(1.02, 0.7, 0.15, 0.6, 9)),
			overlay('#ff5a2a', neon(-1.2, 0.74, 0.18, 0.6, 2)),
			overlay('#5affb0', neon(-0.96, 0.4, 0.1, 0.32, 6)),
			(picture, scene) => {
				// Streaks of light, as in a photo with a long exposure.
				const before = Float32Array.from(picture)
				// `depth` has one number per pixel and `picture` has three, hence the factor 3 in
				// the indexes below.
				for (let pixel = 0; pixel < scene.depth.length; pixel++) {
					// Things nearer than 6.2 get no streaks and stay sharp against the smeared
					// background.
					if (scene.depth[pixel] < 6.2) continue
					for (let channel = 0; channel < 3; channel++) {
						// The channels are handled separately, so a red light draws a red streak
						// even across a place that is bright in blue.
						let bright = 0
						// Looks at 14 points from 0 to 39 pixels to the left, each weaker with
						// distance, and keeps the strongest. A light of 1.0 that is 12 pixels away
						// still gives about 0.74. Streaks therefore run to the right of a light
						// and fade. The pixel itself counts fully, so nothing gets darker than it
						// was. Before the start of the array there is no value, which counts as
						// black.
						for (let step = 0; step < 42; step += 3)
							bright = Math.max(bright, (before[(pixel - step) * 3 + channel] ?? 0) * (1 - step / 46))
						// Goes to `picture` while the search reads `before`. Reading the changed
						// picture would let each streak feed the next, and light would run on far
						// beyond 39 pixels.
						picture[pixel * 3 + channel] = bright
					}
				}
			},
			rain(0.16, 0.2),
			glow(1, 0.5, 30),
			grade({ saturation: 1.25, contrast: 1.15, dark: '#021410' }),
			grain(0.09),
			vignette(0.6),
		],
	},
	vintage_film: {
		props: PLAIN,
		colors: colors({
			grass: '#a3a15c',
			path: '#dcb988',
			leaves: '#7f8f4e',
			coat: '#c4573f',
			scarf: '#ecc368',
			canopyA: '#cf6a4a',
			canopyB: '#f4e2c2',
			water: '#8fb0a8',
			ridge0: '#c0b8a8',
			ridge1: '#a8a694',
			ridge2: '#8d957c',
			wall: '#ecd6b2',
			roof: '#b5694f',
		}),
		sky: ['#a8bfb6', '#f7dcae'],
		sun: { color: '#fff2d0', halo: 0.7 },
		light: { sun: '#a87c54', sky: '#a09484' },
		fog: { color: '#f0d4aa', amount: 0.55 },
		effects: [
			shallowFocus(3),
			glow(0.45, 0.7, 34),
			grade({ dark: '#4a3430', bright: '#fff0d2', contrast: 0.98, saturation: 0.85 }),
			overlay(
				'#ff7a3a',
				({ u, v }) => 0.75 * clamp(1 - (1.36 - u) * 2.4 + cloudy(v * 2, 3) * 0.6 - 0.3) + 0.3 * clamp(-0.95 - u) * 2,
			),
			overlay('#fff4dc', ({ u, v }) =>
				Math.abs(u - 0.61 - 0.004 * Math.sin(v * 9)) < 0.0022 && noise(v * 6, 2) > 0.35 ? 0.5 : 0,
			),
			grain(0.14, 2),
			vignette(0.4, '#2a1408'),
			overlay('#16100c', ({ u, v }) =>
				clamp(
					(Math.max(Math.abs(u) - 1.25, Math.abs(v) - 0.92) +
						Math.max(0, Math.abs(u) - 1.19) * Math.max(0, Math.abs(v) - 0.86) * 14) *
						90,
				),
			),
		],
	},
	republican_era: {
		props: { ...PLAIN, horizon: 'city', roof: 'curved' },
		colors: colors({
			grass: '#6f5a3a',
			path: '#c09a62',
			leaves: '#6a6238',
			coat: '#8c2f36',
			scarf: '#e6c88e',
			canopyA: '#d9a85c',
			canopyB: '#e8c684',
			water: '#8a6d48',
			ridge0: '#c8995c',
			ridge1: '#a87844',
			ridge2: '#7c5530',
			wall: '#c69a62',
			roof: '#5e3828',
			hair: '#1f120c',
			lamp: '#ffe6a0',
		}),
		sky: ['#c98a4a', '#f6d596'],
		light: { sun: '#8f6a40', sky: '#8d7558', lamp: 1.9, rim: 0.5 },
		fog: { color: '#e8b670', amount: 0.6 },
		surface: litWindows(['#ffe2a0'], 0.45),
		effects: [
			overlay(
				'#fbe7b8',
				({ u, v, depth }) => clamp(cloudy(u * 1.6, v * 4, 5) * 2.2 - 1.1 - Math.abs(v) * 0.8) * (depth > 6 ? 0.55 : 0),
			),
			glow(0.55, 0.7, 30),
			grade({ saturation: 0.8, dark: '#2c160a', bright: '#fff0cc' }),
			grain(0.08),
			(picture, scene) => {
				// A frame whose lines step inwards at the corners.
				overlay('#2c160a', ({ u, v }) => (Math.max(Math.abs(u) - 1.24, Math.abs(v) - 0.9) > 0 ? 1 : 0))(picture, scene)
				// Two thin golden lines on top of the picture, inside the dark border that was
				// just drawn. They need that order only where shapes would touch, but share its
				// proportions: the border starts at 1.24 and 0.9, the outer line at 1.21 and 0.87.
				overlay('#e2b65e', ({ u, v }) => {
					// All four corners are alike, so the formulas below describe only the upper
					// right one.
					const [x, y] = [Math.abs(u), Math.abs(v)]
					// The second line lies 0.03 farther in. A pixel is painted if it is on either
					// of them.
					return [0, 0.03].some((gap) => {
						// Half the width, half the height, and the side of the square that is
						// missing at each corner. The inner line gets 1.18 and 0.84 with the same
						// corner, so the lines stay parallel.
						const [w, h, c] = [1.21 - gap, 0.87 - gap, 0.13]
						// Whether the point is inside the shape after its sides have moved in by
						// `s`. The last part cuts out the corner: for the outer line, (1.1, 0.8)
						// is outside, because 1.1 > 1.08 and 0.8 > 0.74, while (1, 0.8) is inside.
						const isIn = (s) => x < w - s && y < h - s && !(x > w - c - s && y > h - c - s)
						// A line is what lies inside the shape but outside the same shape made
						// smaller by 0.009, which is about 4 pixels at a height of 960. At half
						// height, `x` = 1.205 is on the outer line, since it is below 1.21 but not
						// below 1.201.
						return isIn(0) && !isIn(0.009)
					})
						? 1
						: 0
				})(picture, scene)
			},
		],
	},
	western: {
		props: { plant: 'cactus', horizon: 'mesas', roof: 'flat' },
		colors: colors({
			grass: '#d39a55',
			path: '#eabf80',
			leaves: '#6f7c42',
			coat: '#6e4326',
			scarf: '#c8352a',
			canopyA: '#a5603a',
			canopyB: '#e6c590',
			water: '#dba463',
			ridge0: '#c4683f',
			ridge1: '#a84f30',
			ridge2: '#7c3a26',
			wall: '#a8713f',
			roof: '#6a4024',
			hair: '#2a170e',
		}),
		sky: ['#3f7f9a', '#ffc873'],
		sun: { color: '#fff0b0', halo: 0.9, size: 0.3 },
		light: { sun: '#ffc070', sky: '#7f6a58', rim: 0.8 },
		fog: { color: '#f4b468', amount: 0.5 },
		mirror: 0.12,
		effects: [
			overlay(
				'#f2c588',
				({ u, v, depth }) =>
					clamp(cloudy(u * 2, v * 7, 5) * 2.4 - 1.1 - Math.abs(v + 0.25) * 2) * (depth > 4.5 ? 0.6 : 0.2),
			),
			glow(0.5, 0.72, 34),
			grade({ contrast: 1.14, dark: '#1c0c04', bright: '#fff0d0' }),
			grain(0.06),
			vignette(0.45, '#2a1004'),
			bars(96),
		],
	},
	synthwave: {
		props: { plant: 'palm', horizon: 'mountains', roof: 'flat' },
		colors: night({
			grass: '#1a0b3c',
			path: '#1a0b3c',
			coat: '#2a1060',
			scarf: '#20f0ff',
			canopyA: '#ff3cac',
			canopyB: '#8a2be2',
			lamp: '#20f0ff',
			water: '#2a0f58',
			ridge0: '#5b1d8f',
			ridge1: '#3c1470',
			ridge2: '#240c4e',
			wall: '#2c1260',
			roof: '#150734',
			window: '#ff3cac',
			hair: '#0d0524',
			leaves: '#10052c',
			trunk: '#10052c',
		}),
		sky: ['#120538', '#ff5a9a'],
		sun: { color: '#ffd23c', halo: 0.55, size: 0.52, u: 0.1, v: 0.3 },
		light: { sun: '#5a2a9a', sky: '#5a2f96', lamp: 1.2, rim: 5 },
		fog: { color: '#d0358f', amount: 0.25 },
		// Draws a glowing grid on the ground. It is computed from the place in the scene and not
		// from the pixel, so the lines run together in the distance by perspective.
		surface: (part, { x, z }) => {
			// For other parts this names no colour.
			if (part !== 'grass' && part !== 'path') return undefined
			// The distance to the nearest grid line in either direction. Lines lie at whole
			// numbers of `x` · 1.5 and `z` · 1.5, so they are about 0.67 apart in the scene. At
			// `x` = 0.68 the product is 1.02, and the distance 0.02 is within the line.
			const line = Math.min(Math.abs(x * 1.5 - Math.round(x * 1.5)), Math.abs(z * 1.5 - Math.round(z * 1.5)))
			// The dark colour is the same as that of `grass` and `path` in the table above. Change
			// them together. A larger limit than 0.032 makes thicker lines.
			return line < 0.032 ? '#ff7ae6' : '#1a0b3c'
		},
		effects: [
			overlay('#ff2f8e', ({ u, v, part }) =>
				part === 'sky' && Math.hypot(u - 0.1, v - 0.3) < 0.52 ? clamp((0.72 - v) * 1.1) : 0,
			),
			overlay('#4a1280', ({ u, v, part }) =>
				part === 'sky' && Math.hypot(u - 0.1, v - 0.3) < 0.52 && v < 0.42 && (v * 13 + 20) % 1 < 0.2 + (0.42 - v) * 0.62
					? 1
					: 0,
			),
			overlay('#ffffff', ({ u, v, part }) => (part === 'sky' && v > 0.4 && noise(u * 80, v * 80) > 0.97 ? 0.9 : 0)),
			outlines({ color: '#20f0ff', width: 1, folds: 0, amount: 0.55 }),
			glow(1, 0.5, 22),
			overlay('#000000', ({ row }) => (row % 6 < 2 ? 0.16 : 0)),
			grade({ saturation: 1.2 }),
		],
	},
	symmetric_pastel: {
		props: { ...PLAIN, isSymmetric: true },
		colors: colors({
			grass: '#a8d5ba',
			path: '#f9d9c0',
			leaves: '#8ccbb0',
			coat: '#e86f5c',
			scarf: '#f6c453',
			canopyA: '#f08a94',
			canopyB: '#fdf0dc',
			water: '#a6dbe2',
			ridge0: '#f3b9b4',
			ridge1: '#eea6a8',
			ridge2: '#e3929c',
			wall: '#fbd3cf',
			roof: '#e58c94',
			hair: '#6a3a34',
			trunk: '#c98f74',
			metal: '#b5655c',
		}),
		sky: ['#f7c6b8', '#fde6cf'],
		sun: { color: '#fbf0d0', halo: 0, u: 0, v: 0.46, size: 0.4 },
		light: { sun: '#2a2826', sky: '#dddbd9' },
		fog: { color: '#fbe0d2', amount: 0.2 },
		effects: [
			grade({ saturation: 0.95, contrast: 1.02 }),
			grain(0.025),
			overlay('#e58c94', ({ u, v }) => (Math.max(Math.abs(u) - 1.26, Math.abs(v) - 0.93) > 0 ? 1 : 0)),
			overlay('#fdf0dc', ({ u, v }) => {
				// Zero on a rectangle of ±1.22 by ±0.89, positive outside it. Taking the larger of
				// the two distances gives square corners.
				const edge = Math.max(Math.abs(u) - 1.22, Math.abs(v) - 0.89)
				// Paints a strip of 0.012 outside that rectangle, about 6 pixels at a height of
				// 960. The pink frame begins only at 1.26 and 0.93, so a narrow band of the
				// picture stays visible between the two.
				return edge > 0 && edge < 0.012 ? 1 : 0
			}),
		],
	},
	americana_retro: {
		props: { ...PLAIN, horizon: 'mesas' },
		colors: colors({
			grass: '#c98f4f',
			path: '#5a5a66',
			leaves: '#3f8a7c',
			coat: '#d8302c',
			scarf: '#f8f0e0',
			canopyA: '#e23a34',
			canopyB: '#fbf3e2',
			water: '#c07a5a',
			ridge0: '#a85a70',
			ridge1: '#8a4462',
			ridge2: '#6a3352',
			wall: '#6fd0c8',
			roof: '#e23a34',
			window: '#ffe9a0',
			hair: '#5a2a18',
			lamp: '#fff0b8',
		}),
		sky: ['#23588f', '#ffae6a'],
		sun: { color: '#ffe3a0', halo: 0.5 },
		light: { sun: '#b07a58', sky: '#7f7f9c', lamp: 1.2 },
		fog: { color: '#f7a070', amount: 0.35 },
		mirror: 0.15,
		// Paints a dashed yellow line along the road. Its middle bends with a sine of `z`, and the
		// bend grows from nothing at `z` = 0 to its full size at -3, where the line is at about
		// `x` = -0.3. A dash and its gap take 1 / 1.4, about 0.71, and 55% of that is painted. In
		// JavaScript the remainder of a negative number is negative, so adding 40 keeps the dashes
		// even down to a `z` of about -28.
		surface: (part, { x, z }) =>
			part === 'path' &&
			Math.abs(x - 0.05 - Math.sin(z * 0.55) * 0.35 * Math.min(1, -z / 3)) < 0.03 &&
			(z * 1.4 + 40) % 1 < 0.55
				? '#f6d04a'
				: undefined,
		effects: [
			strokes({ sizes: [14, 7, 4], relief: 0.012, loose: 0.02, long: 2 }),
			overlay('#e22f2b', ({ u, v }) => {
				// The board of a road sign, centred on (0.92, 0.68). The result is 1 at its edge:
				// the board reaches from 0.59 to 1.25 sideways and from 0.55 to 0.81 upwards.
				const away = Math.max(Math.abs(u - 0.92) / 0.33, Math.abs(v - 0.68) / 0.13)
				// The second part is the post. It goes up to 0.6 and so overlaps the board, whose
				// lower edge is at 0.55, which leaves no gap between them.
				return away < 1 || (Math.abs(u - 0.92) < 0.014 && v < 0.6 && v > -0.28) ? 1 : 0
			}),
			overlay('#fff6da', ({ u, v }) => {
				// `x` goes from 0 to 1 along the writing, and `y` from -1 to 1 over the height of
				// the board. The writing below is a sine with between three and four waves from
				// 0.08 to 0.92. A slower sine varies the height of the waves, and the cosine
				// varies the thickness.
				const [x, y] = [(u - 0.62) / 0.6, (v - 0.68) / 0.13]
				// The same rectangle as that of the red board. If the sign moves or grows, both
				// have to change, along with the start and length of the writing.
				const away = Math.max(Math.abs(u - 0.92) / 0.33, Math.abs(y))
				// A cream line just inside the edge. Because it is measured as a share of the
				// board, it is about 0.026 wide at the sides but only 0.01 above and below.
				if (away > 0.88 && away < 0.96) return 1
				// Lines that look like handwriting from afar.
				return x > 0.08 &&
					x < 0.92 &&
					Math.abs(y - 0.42 * Math.sin(x * 27) * (0.65 + 0.35 * Math.sin(x * 8))) <
						0.13 + 0.1 * Math.abs(Math.cos(x * 27))
					? 1
					: 0
			}),
			glow(0.5, 0.75, 20),
			grade({ saturation: 1.12, bright: '#fff4de' }),
			grain(0.03),
			margin(30, { paper: '#fbf3e2', rough: 0 }),
		],
	},
	surreal: {
		props: { plant: 'bare', horizon: 'mesas', roof: 'flat' },
		colors: colors({
			grass: '#d9b27a',
			path: '#e8c890',
			leaves: '#c98a5a',
			coat: '#233a5c',
			scarf: '#c8402f',
			canopyA: '#e8d9bc',
			canopyB: '#7fb0d8',
			water: '#d3a86c',
			ridge0: '#8a9ab4',
			ridge1: '#a88a78',
			ridge2: '#b08a5c',
			wall: '#f0e2c4',
			roof: '#3f6a8a',
			hair: '#1a1410',
			trunk: '#5a3f2c',
		}),
		sky: ['#2f7a9a', '#f6d9a0'],
		light: { sun: '#d8b080', sky: '#7a7c88' },
		fog: { color: '#e8c896', amount: 0.3 },
		clouds: { color: '#ffffff', from: 0.54, sharp: 8 },
		mirror: 0.05,
		// Paints the coat like a sky: white where the cloud noise is above 0.5, otherwise blue.
		// The larger factor for `y` makes the clouds wider than they are high. Both cases name a
		// colour, so `undefined` is left for other parts.
		surface: (part, { x, y }) =>
			part === 'coat' && cloudy(x * 3.2 + 4, y * 5, 4) > 0.5 ? '#f4f4f0' : part === 'coat' ? '#4f9ad0' : undefined,
		effects: [
			(picture, scene) => {
				// A ball, a door and a moon float in the air, each with a shadow.
				const ball = (u0, v0, r, color) => {
					// Fills the circle. The share reaches 1 within a sixtieth of the radius from
					// the rim, under 2 pixels for the largest ball at a height of 960, which
					// smooths the edge without blurring it.
					overlay(color, ({ u, v }) => clamp((1 - Math.hypot(u - u0, v - v0) / r) * 60))(picture, scene)
					// Shades the ball as if lit from the upper left. The distance is taken from a
					// point 0.35 radii to the left and above the centre, and shade starts 0.45
					// radii from there. The centre gets about 0.04, and the lower right rim the
					// full 0.85. The test against `r` keeps the shade within the ball.
					overlay('#14202c', ({ u, v }) =>
						Math.hypot(u - u0, v - v0) < r
							? clamp(Math.hypot(u - u0 + r * 0.35, v - v0 - r * 0.35) / r - 0.45) * 0.85
							: 0,
					)(picture, scene)
				}
				// The arguments are centre, radius and colour. The three circles lie apart from
				// each other and within the picture, so their order doesn't matter. `strokes`
				// comes later in the list, so they get brush marks like everything else.
				ball(-0.78, 0.5, 0.2, '#e8853a')
				ball(0.72, 0.74, 0.1, '#f2ead6')
				ball(-0.28, 0.84, 0.07, '#c8402f')
				// The door frame, as a full rectangle. The next step covers its inside.
				overlay('#7a2f24', ({ u, v }) => (u > 0.86 && u < 1.1 && v > 0.08 && v < 0.56 ? 1 : 0))(picture, scene)
				// The opening leaves 0.025 of frame at the sides and at the top. Both rectangles
				// end at 0.08, so there is no sill.
				overlay('#0b1030', ({ u, v }) => (u > 0.885 && u < 1.075 && v > 0.08 && v < 0.535 ? 1 : 0))(picture, scene)
				// Stars and a crescent moon inside the opening, whose limits are repeated here.
				// The moon is a circle around (0.98, 0.4) without the part within 0.045 of (1,
				// 0.41). So (0.94, 0.4) is lit, and (0.99, 0.4) stays dark. This has to come after
				// the night colour, which would cover it.
				overlay('#fff6d8', ({ u, v }) =>
					u > 0.885 &&
					u < 1.075 &&
					v > 0.08 &&
					v < 0.535 &&
					(noise(u * 120, v * 120) > 0.93 ||
						(Math.hypot(u - 0.98, v - 0.4) < 0.05 && Math.hypot(u - 1, v - 0.41) > 0.045))
						? 1
						: 0,
				)(picture, scene)
			},
			strokes({ sizes: [10, 5], relief: 0.012, loose: 0.012, long: 2 }),
			glow(0.3, 0.8),
			grade({ contrast: 1.08, saturation: 1.1 }),
		],
	},
	concept_art: {
		props: { plant: 'pine', horizon: 'peaks', roof: 'flat' },
		colors: night({
			grass: '#2c3f48',
			path: '#5f6a68',
			coat: '#a8402c',
			scarf: '#e8a84a',
			canopyA: '#c0553a',
			canopyB: '#8a3a30',
			water: '#3a6a7c',
			ridge0: '#6f9aa8',
			ridge1: '#477382',
			ridge2: '#2c4f5c',
			wall: '#4a5a5e',
			roof: '#26343a',
			window: '#ffd07a',
			lamp: '#ffd890',
			leaves: '#24403f',
		}),
		sky: ['#1f4a68', '#f8d8a8'],
		sun: { color: '#fff2d0', halo: 0.9 },
		light: { sun: '#e8a870', sky: '#4f7280', lamp: 1.4, rim: 1.2 },
		fog: { color: '#e8cfa8', amount: 0.65 },
		clouds: { color: '#f8e0c0', from: 0.47, sharp: 3 },
		effects: [
			overlay('#2f5364', ({ u, v }) => {
				// A huge round object behind the mountains.
				const away = Math.hypot(u - 0.62, v - 0.42)
				// A broad ring between 0.4 and 0.5 from the centre, and a fainter, thin one
				// between 0.34 and 0.36; the point (1.07, 0.42) is 0.45 away and gets 0.8. Neither
				// the part nor the depth is tested: the limits on `v` alone cut the rings off at
				// the bottom, so they have to fit the height of the mountains.
				return away < 0.5 && away > 0.4 && v > 0.05 ? 0.8 : away < 0.36 && away > 0.34 && v > 0.1 ? 0.5 : 0
			}),
			overlay(
				'#fff0cc',
				({ u, v }) =>
					0.32 *
					clamp(Math.cos((Math.atan2(v - 0.42, u + 0.42) + 0.3) * 11) * 2 - 1) *
					Math.exp(-Math.hypot(u + 0.42, v - 0.42) * 1.1),
			),
			strokes({ sizes: [36, 17, 8], relief: 0.02, loose: 0.04, long: 4 }),
			glow(0.5, 0.7, 34),
			grade({ contrast: 1.12 }),
			vignette(0.4, '#06141c'),
		],
	},
}
