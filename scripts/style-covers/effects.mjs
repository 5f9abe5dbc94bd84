/*
 * Turns a traced picture into a drawn, painted, printed or filmed one. Most exports take settings
 * and return a function of `(picture, scene)`, so a style can list its effects ready-made.
 * `eachPixel` makes such a function from a change to one pixel, while effects that look at
 * neighbours first take a copy or a blurred version, because the picture is overwritten as they
 * go. Values may leave the range from 0 to 1 between effects, so many steps clamp what they read.
 */
import { cloudy, HEIGHT, noise, PARTS, WIDTH } from './scene.mjs'

/**
 * The effects that the covers of styles are made with. An effect gets the picture and the scene from `traceScene`, and
 * changes the picture in place. A picture has three numbers from 0 to 1 for each pixel.
 */

const COUNT = WIDTH * HEIGHT
/**
 * `scene.part` holds positions in `PARTS`, so `outlines` compares with a number and not with the
 * name.
 */
const WATER = PARTS.indexOf('water')
/**
 * Takes “#rrggbb” only: “#ff8000” gives 1, about 0.502 and 0.
 */
export const rgb = (hex) => [1, 3, 5].map((start) => Number.parseInt(hex.slice(start, start + 2), 16) / 255)
export const clamp = (value, low = 0, high = 1) => Math.max(low, Math.min(high, value))
/**
 * `share` isn't clamped, and `grade` relies on that: a saturation above 1 moves a colour farther
 * away from its grey.
 */
export const mix = (a, b, share) => a + (b - a) * share
const lightOf = (picture, at) => picture[at] * 0.3 + picture[at + 1] * 0.59 + picture[at + 2] * 0.11

/**
 * `at` is the index of the pixel's first channel. Pixels change row by row, so a change that reads
 * other pixels of the same picture would meet some that are already done.
 */
const eachPixel = (change) => (picture, scene) => {
	for (let row = 0, pixel = 0; row < HEIGHT; row++) {
		for (let column = 0; column < WIDTH; column++, pixel++) change(picture, pixel * 3, { row, column, pixel, scene })
	}
}
const blend = (picture, at, color, share) => {
	for (let channel = 0; channel < 3; channel++)
		picture[at + channel] = mix(picture[at + channel], color[channel], share)
}

/** Blurs in both directions, twice. That looks nearly like the blur of a lens. */
export function blurred(picture, radius, channels = 3) {
	let from = Float32Array.from(picture)
	let to = new Float32Array(from.length)
	const size = 2 * radius + 1
	const pass = (lines, length, lineStep, step) => {
		for (let line = 0; line < lines; line++) {
			for (let channel = 0; channel < channels; channel++) {
				const start = line * lineStep * channels + channel
				// Beyond the ends the outermost value repeats, so the borders don't darken.
				const value = (index) => from[start + clamp(index, 0, length - 1) * step * channels]
				let sum = 0
				for (let index = -radius; index <= radius; index++) sum += value(index)
				for (let index = 0; index < length; index++) {
					to[start + index * step * channels] = sum / size
					// Moves the window by one. With radius 1 and index 0, the sum covers -1 to 1;
					// adding 2 and dropping -1 makes it 0 to 2.
					sum += value(index + radius + 1) - value(index - radius)
				}
			}
		}
		;[from, to] = [to, from]
	}
	// Rows have neighbours 1 apart, columns `WIDTH` apart. Each pass swaps the arrays, so the
	// newest result is in `from`.
	for (let round = 0; round < 2; round++) {
		pass(HEIGHT, WIDTH, WIDTH, 1)
		pass(WIDTH, HEIGHT, 1, WIDTH)
	}
	return from
}

export const glow =
	(amount, from = 0.7, radius = 26) =>
	(picture) => {
		// Keeps only the light above `from`, stretched to the full range: with 0.7, a value of
		// 0.85 becomes 0.5. The halo is then added as a screen, where 0.5 and 0.5 give 0.75, so
		// the result stays within 1.
		const bright = picture.map((value) => Math.max(0, value - from) / (1 - from))
		const halo = blurred(bright, radius)
		for (let at = 0; at < picture.length; at++)
			picture[at] = 1 - (1 - clamp(picture[at])) * (1 - clamp(halo[at] * amount))
	}

/** Blurs everything that is farther away than the person. */
export const shallowFocus =
	(radius, from = 7) =>
	(picture, scene) => {
		const soft = blurred(picture, radius)
		const mask = new Float32Array(COUNT)
		// With `from` = 7, depth 7 stays sharp, 9.5 is half blurred and 12 fully. The mask is
		// blurred too, so that sharp and soft areas have no hard seam.
		for (let pixel = 0; pixel < COUNT; pixel++) mask[pixel] = clamp((scene.depth[pixel] - from) / 5)
		const share = blurred(mask, 3, 1)
		for (let at = 0; at < picture.length; at++) picture[at] = mix(picture[at], soft[at], share[(at / 3) | 0])
	}

export const grade = ({ saturation = 1, contrast = 1, dark = '#000000', bright = '#ffffff', gamma = 1 }) => {
	const [low, high] = [rgb(dark), rgb(bright)]
	return eachPixel((picture, at) => {
		// Saturation comes first, then contrast around 0.5, then gamma, and last the stretch
		// between `dark` and `bright`. With contrast 1.2, 0.75 becomes 0.8. The clamp has to come
		// before the power, because a negative base with a fractional exponent gives NaN.
		const light = lightOf(picture, at)
		for (let channel = 0; channel < 3; channel++) {
			const value = clamp((mix(light, picture[at + channel], saturation) - 0.5) * contrast + 0.5) ** gamma
			picture[at + channel] = mix(low[channel], high[channel], value)
		}
	})
}

export const grain = (amount, size = 1.6) =>
	eachPixel((picture, at, { row, column }) => {
		// One speck for all three channels keeps the grain grey. Subtracting 1 from two noises
		// centres it on zero if each averages a half.
		const speck = (noise(column / size, row / size) + noise(column / size + 71, row / size + 13) - 1) * amount
		for (let channel = 0; channel < 3; channel++) picture[at + channel] += speck
	})

export const vignette = (amount, color = '#000000') => {
	const edge = rgb(color)
	return eachPixel((picture, at, { row, column }) => {
		// The factor 1.42 makes the distance about 1 in the corners. Darkening starts at 0.45 and
		// is full at about 0.98.
		const away = Math.hypot(column / WIDTH - 0.5, row / HEIGHT - 0.5) * 1.42
		blend(picture, at, edge, amount * clamp((away - 0.45) * 1.9) ** 1.5)
	})
}

/** Draws lines around each thing, and along sharp folds. */
export const outlines = ({ color = '#1a1420', width = 2, folds = 0.5, amount = 1, wobble = 0 }) => {
	const ink = rgb(color)
	return (picture, scene) => {
		const line = new Float32Array(COUNT)
		const { part, depth, nx, ny, nz } = scene
		// Leaves out a border of `width` pixels, so that the neighbours to the right and below
		// exist.
		for (let row = width; row < HEIGHT - width; row++) {
			for (let column = width; column < WIDTH - width; column++) {
				const pixel = row * WIDTH + column
				let isEdge = false
				// Looking right, down and diagonally is enough, since the pixels to the left and
				// above make the same comparison from their side.
				for (const other of [pixel + width, pixel + width * WIDTH, pixel + width * WIDTH + width]) {
					const near = Math.min(depth[pixel], depth[other])
					const turn = 1 - (nx[pixel] * nx[other] + ny[pixel] * ny[other] + nz[pixel] * nz[other])
					// An edge is a change of part, a jump in depth of more than 5% of the nearer
					// one (0.5 at depth 10), or a fold. `turn` is 1 minus the cosine between the
					// normals, so `folds` = 0.5 means more than 60°. Zero turns folds off.
					isEdge ||=
						part[pixel] !== part[other] ||
						(near < 50 && part[pixel] !== WATER && Math.abs(depth[pixel] - depth[other]) > 0.05 * near) ||
						(folds > 0 && near < 50 && turn > folds)
				}
				if (isEdge) line[pixel] = 1
			}
		}
		const soft = blurred(line, 1, 1)
		eachPixel((picture, at, { row, column }) => {
			const [dx, dy] = [
				(noise(column / 22, row / 22) - 0.5) * wobble,
				(noise(column / 22 + 9, row / 22) - 0.5) * wobble,
			]
			// Wobble moves the point where the line is read, not the line itself. `press` varies
			// its strength like a pen.
			const from = clamp(Math.round(row + dy), 0, HEIGHT - 1) * WIDTH + clamp(Math.round(column + dx), 0, WIDTH - 1)
			const press = wobble ? 0.55 + 0.75 * noise(column / 30, row / 30) : 1
			blend(picture, at, ink, clamp(soft[from] * 1.5 * press) * amount)
		})(picture, scene)
	}
}

/** Shifts the points of the picture a little, which looks like an unsteady hand or wet paper. */
export const waver =
	(amount, size = 24) =>
	(picture) => {
		// Pixels are fetched from other places, so they must come from an unchanged copy.
		const before = Float32Array.from(picture)
		eachPixel((picture, at, { row, column }) => {
			const x = column + (cloudy(column / size, row / size, 3) - 0.44) * amount * 2
			const y = row + (cloudy(column / size + 40, row / size + 7, 3) - 0.44) * amount * 2
			const from = (clamp(Math.round(y), 0, HEIGHT - 1) * WIDTH + clamp(Math.round(x), 0, WIDTH - 1)) * 3
			for (let channel = 0; channel < 3; channel++) picture[at + channel] = before[from + channel]
		})(picture)
	}

/** Paints the picture with brush strokes that follow its forms. The largest strokes come first. */
export const strokes =
	({ sizes = [26, 13, 7], relief = 0.1, loose = 0.07, long = 3.2, ground }) =>
	(picture, scene) => {
		// The goal has to be taken before `ground` covers the picture. From then on, `picture` is
		// the canvas.
		const wanted = blurred(picture, 2)
		const light = new Float32Array(COUNT)
		for (let pixel = 0; pixel < COUNT; pixel++) light[pixel] = lightOf(wanted, pixel * 3)
		const smooth = blurred(light, 6, 1)
		if (ground) eachPixel((picture, at) => blend(picture, at, rgb(ground), 1))(picture, scene)
		let seed = 7
		const random = () => {
			// A fixed seed gives the same strokes at every run. The product stays below 2^53, so
			// the remainder is exact.
			seed = (seed * 16807) % 2147483647
			return seed / 2147483647
		}
		for (const size of sizes) {
			const step = size * 0.62
			const spots = []
			for (let y = 0; y < HEIGHT; y += step)
				for (let x = 0; x < WIDTH; x += step) spots.push([x + random() * step, y + random() * step])
			// Shuffles the spots, or the overlaps would show the order of the rows.
			spots.sort(() => random() - 0.5)
			for (const [x, y] of spots) {
				// Keeps 3 pixels from the border, because the slope is measured 3 pixels to each
				// side.
				const [column, row] = [clamp(Math.round(x), 3, WIDTH - 4), clamp(Math.round(y), 3, HEIGHT - 4)]
				const pixel = row * WIDTH + column
				const off = Math.abs(light[pixel] - lightOf(picture, pixel * 3))
				// Small strokes are only needed where the large ones differ from the picture.
				if (size !== sizes[0] && off < 0.035) continue
				const [gx, gy] = [smooth[pixel + 3] - smooth[pixel - 3], smooth[pixel + 3 * WIDTH] - smooth[pixel - 3 * WIDTH]]
				// Strokes run at right angles to the slope of the light: if it gets lighter to the
				// right, they are vertical. Where it is nearly flat, slow noise gives neighbours
				// similar directions.
				const angle = Math.hypot(gx, gy) > 0.004 ? Math.atan2(gx, -gy) : noise(x / 180, y / 180) * 3
				const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
				const tone = (random() - 0.5) * 2 * loose
				const color = [0, 1, 2].map((channel) => wanted[pixel * 3 + channel] + tone + (random() - 0.5) * loose * 0.5)
				const [half, thick] = [size * long * 0.5, size * 0.5]
				// Size 26 and `long` 3.2 give a stroke of about 83 by 26 pixels. Steps below one
				// pixel keep holes rare when it is turned.
				for (let a = -half; a <= half; a += 0.8) {
					for (let b = -thick; b <= thick; b += 0.8) {
						// Fourth powers make a rectangle with rounded corners instead of an
						// ellipse.
						if ((a / half) ** 4 + (b / thick) ** 4 > 1) continue
						const [px, py] = [Math.round(x + a * cos - b * sin), Math.round(y + a * sin + b * cos)]
						if (px < 0 || py < 0 || px >= WIDTH || py >= HEIGHT) continue
						// The noise changes fast across the stroke and slowly along it, which
						// gives streaks. The last term makes one side lighter than the other.
						const bristle = (noise(b * 1.3 + x, a * 0.05 + y) - 0.5) * relief * 2 + (b / thick) * -relief * 0.6
						const at = (py * WIDTH + px) * 3
						for (let channel = 0; channel < 3; channel++) picture[at + channel] = color[channel] + bristle
					}
				}
			}
		}
	}

/** Reduces each colour channel to a few levels. */
export const tones = (levels, soft = 0) =>
	eachPixel((picture, at) => {
		for (let channel = 0; channel < 3; channel++) {
			// With 3 levels, 0.6 becomes 1.8 and is rounded to 2/3, so there are four possible
			// values. `soft` replaces the jump by a ramp of that width.
			const scaled = clamp(picture[at + channel]) * levels
			const step = Math.floor(scaled)
			const rest = scaled - step
			picture[at + channel] = (step + (soft ? clamp((rest - 0.5) / soft + 0.5) : rest > 0.5 ? 1 : 0)) / levels
		}
	})

/** Looks like watercolour: darker at the edges of each area, with the paper showing through. */
export const washes =
	({ paper = '#f7f1e4', edge = 0.35, bleach = 0.2, rough = 0.12 }) =>
	(picture, scene) => {
		const soft = blurred(picture, 7)
		const sheet = rgb(paper)
		eachPixel((picture, at, { row, column }) => {
			const pools = cloudy(column / 110, row / 110, 4) - 0.47
			const tooth = (noise(column / 2.2, row / 2.2) - 0.5) * rough
			for (let channel = 0; channel < 3; channel++) {
				// The difference from the blurred picture is large near edges. It is taken as an
				// absolute value, so both sides get darker.
				const rim = Math.abs(picture[at + channel] - soft[at + channel]) * edge
				const pigment = picture[at + channel] - rim + pools * 0.22 + tooth
				// Multiplying by the paper keeps the result from getting lighter than the sheet.
				picture[at + channel] = mix(clamp(pigment), 1, bleach) * sheet[channel]
			}
		})(picture, scene)
	}

/** Leaves a margin of bare paper with a rough edge. */
export const margin = (width, { paper = '#f7f1e4', rough = 1 } = {}) => {
	const sheet = rgb(paper)
	return eachPixel((picture, at, { row, column }) => {
		const inside = Math.min(column, row, WIDTH - column, HEIGHT - row)
		const torn = width + (cloudy(column / 60, row / 60, 5) - 0.47) * width * 2.4 * rough
		// The edge fades over 5 pixels. With `width` 30 and `rough` 0, a pixel 25 from the border
		// is bare paper and one at 30 is untouched.
		blend(picture, at, sheet, clamp((torn - inside) / 5))
	})
}

/** Adds a pattern of printed dots, which are larger where the picture is darker. */
export const dots = ({ size = 9, angle = 0.4, ink = '#000000', amount = 1, from = 0.15, to = 0.9 }) => {
	const [color, cos, sin] = [rgb(ink), Math.cos(angle), Math.sin(angle)]
	return eachPixel((picture, at, { row, column }) => {
		// Turns the grid and measures in cells, so dots sit at whole numbers.
		const [x, y] = [(column * cos - row * sin) / size, (column * sin + row * cos) / size]
		const away = Math.hypot(x - Math.round(x), y - Math.round(y))
		const dark = clamp((to - lightOf(picture, at)) / (to - from))
		// The root makes a dot's area, not its radius, follow the darkness.
		blend(picture, at, color, clamp((Math.sqrt(dark) * 0.68 - away) * size * 0.6) * amount)
	})
}

/**
 * A 4 × 4 pattern that holds each step from 0 to 15 once, shifted to lie nearly evenly around
 * zero.
 */
const BAYER = [0, 8, 2, 10, 12, 4, 14, 6, 3, 11, 1, 9, 15, 7, 13, 5].map((value) => value / 16 - 0.47)

/** Draws large pixels in the colours of the palette. Colours in between are mixed by a pattern of pixels. */
export const pixels = ({ size, palette, mixing = 0.16 }) => {
	const colors = palette.map(rgb)
	return (picture) => {
		for (let top = 0; top < HEIGHT; top += size) {
			for (let left = 0; left < WIDTH; left += size) {
				const sum = [0, 0, 0]
				// Reads every second point in both directions, so size 8 averages 16 samples.
				// `size` has to be even and divide both `WIDTH` and `HEIGHT`.
				for (let y = 0; y < size; y += 2) {
					for (let x = 0; x < size; x += 2)
						for (let c = 0; c < 3; c++) sum[c] += picture[((top + y) * WIDTH + left + x) * 3 + c]
				}
				const nudge = BAYER[((top / size) % 4) * 4 + ((left / size) % 4)] * mixing
				const value = sum.map((part) => part / (size / 2) ** 2 + nudge)
				const distance = (color) =>
					color.reduce((total, part, c) => total + (part - value[c]) ** 2 * [0.9, 1.4, 0.7][c], 0)
				// The first colour wins a tie. An empty palette throws here.
				const color = colors.reduce((best, other) => (distance(other) < distance(best) ? other : best))
				for (let y = 0; y < size; y++) {
					for (let x = 0; x < size; x++)
						for (let c = 0; c < 3; c++) picture[((top + y) * WIDTH + left + x) * 3 + c] = color[c]
				}
			}
		}
	}
}

/** Draws bars above and below the picture, as on a wide film. */
export const bars = (height, color = '#000000') =>
	eachPixel((picture, at, { row }) => {
		if (row < height || row >= HEIGHT - height) blend(picture, at, rgb(color), 1)
	})

/** Paints a colour over the picture. For each pixel `share` says how much of it, from 0 to 1. */
export const overlay = (color, share) => {
	const paint = rgb(color)
	return eachPixel((picture, at, place) => {
		// `u` and `v` have their zero in the middle and `v` points up, from 1 at the top to -1.
		// Both are measured in half heights, so circles stay round.
		const u = (2 * place.column - WIDTH) / HEIGHT
		const v = 1 - (2 * place.row) / HEIGHT
		const { scene, pixel } = place
		const amount = share({ u, v, ...place, part: PARTS[scene.part[pixel]], depth: scene.depth[pixel] })
		// A share of 0 skips the pixel, and others are clamped, so formulas may overshoot.
		if (amount) blend(picture, at, paint, clamp(amount))
	})
}
