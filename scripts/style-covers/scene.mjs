/**
 * The scene that each cover of a style shows: a person with an umbrella looks over a lake to the mountains.
 * `traceScene` computes its geometry once for each set of props. `paintScene` then draws it in different looks.
 */

export const WIDTH = 1280
export const HEIGHT = 960

/**
 * The index of a name is what `scene.part` stores, so the order matters. 'sky' stays at 0 because
 * `traceScene` tests for a part that isn't zero, and the ridges stay together because it adds the
 * layer to `PART.ridge0`.
 */
export const PARTS = [
	'sky',
	'ridge0',
	'ridge1',
	'ridge2',
	'water',
	'grass',
	'path',
	'coat',
	'scarf',
	'hair',
	'boots',
	'canopyA',
	'canopyB',
	'metal',
	'lamp',
	'leaves',
	'trunk',
	'wall',
	'roof',
	'window',
]
const PART = Object.fromEntries(PARTS.map((name, index) => [name, index]))

// A random number from 0 to 1 that is always the same for the same place.
const hash = (x, y) => {
	const s = Math.sin(x * 127.1 + y * 311.7) * 43758.5453
	return s - Math.floor(s)
}
/**
 * Blends the hashes of the four surrounding grid corners. The smooth weights flatten out at the
 * corners, so no grid lines show: a quarter of the way across weighs 0.156 instead of 0.25.
 */
export function noise(x, y) {
	const ix = Math.floor(x)
	const iy = Math.floor(y)
	const fx = x - ix
	const fy = y - iy
	const ux = fx * fx * (3 - 2 * fx)
	const uy = fy * fy * (3 - 2 * fy)
	const top = hash(ix, iy) * (1 - ux) + hash(ix + 1, iy) * ux
	const bottom = hash(ix, iy + 1) * (1 - ux) + hash(ix + 1, iy + 1) * ux
	return top * (1 - uy) + bottom * uy
}
/**
 * Adds ever finer noise at half the strength each time. The sum stays below 1: five octaves reach
 * at most 0.97.
 */
export function cloudy(x, y, octaves = 5) {
	let sum = 0
	let size = 0.5
	for (let octave = 0; octave < octaves; octave++) {
		sum += size * noise(x, y)
		x = x * 2.03 + 17.3
		y = y * 2.01 + 9.1
		size /= 2
	}
	return sum
}

const length3 = (x, y, z) => Math.sqrt(x * x + y * y + z * z)
const sphere = (x, y, z, r) => length3(x, y, z) - r

/** The distance from a point to a rod, whose ends can differ in thickness. */
function rod([x, y, z], [ax, ay, az], [bx, by, bz], thickA, thickB = thickA) {
	const [px, py, pz, dx, dy, dz] = [x - ax, y - ay, z - az, bx - ax, by - ay, bz - az]
	// `t` is the share of the way from the first end to the second, and its limits round off both
	// ends. The ends have to differ, or this divides 0 by 0.
	const t = Math.max(0, Math.min(1, (px * dx + py * dy + pz * dz) / (dx * dx + dy * dy + dz * dz)))
	return length3(px - dx * t, py - dy * t, pz - dz * t) - (thickA + (thickB - thickA) * t)
}
/**
 * `w`, `h` and `d` are half sizes that already include the rounding, so 0.11 makes a box 0.22
 * wide. The result is negative inside.
 */
function box(x, y, z, w, h, d, round = 0.01) {
	const [qx, qy, qz] = [Math.abs(x) - w + round, Math.abs(y) - h + round, Math.abs(z) - d + round]
	return length3(Math.max(qx, 0), Math.max(qy, 0), Math.max(qz, 0)) + Math.min(Math.max(qx, qy, qz), 0) - round
}

const pathCentre = (z) => 0.05 + Math.sin(z * 0.55) * 0.35 * Math.min(1, -z / 3)
/**
 * Beyond z = -4 the ground sinks by 0.09 per unit. At z = -8 it is 0.36 lower and about level with
 * the water at -0.38.
 */
const groundAt = (x, z) => 0.06 * Math.sin(x * 0.9 + 0.6) * Math.cos(z * 0.7) - Math.max(0, -z - 4) * 0.09

/**
 * Each plant returns two distances, trunk first and leaves second. A plant without one of them
 * returns 99, which `nearest` never accepts because it starts from 99 itself.
 */
const PLANTS = {
	round(p) {
		const [x, y, z] = p
		const lumps = 0.05 * Math.sin(x * 13) * Math.sin(y * 12 + 1) * Math.sin(z * 14)
		const crown = Math.min(
			sphere(x - 1.62, y - 2.15, z + 1.5, 0.62),
			sphere(x - 2.15, y - 1.95, z + 1.4, 0.5),
			sphere(x - 1.3, y - 1.82, z + 1.5, 0.4),
			sphere(x - 1.85, y - 2.62, z + 1.6, 0.42),
		)
		return [rod(p, [1.72, 0, -1.5], [1.68, 1.8, -1.5], 0.11, 0.07), crown - lumps]
	},
	bare(p) {
		const limbs = [
			[[1.72, 0, -1.5], [1.62, 1.5, -1.5], 0.12, 0.07],
			[[1.62, 1.4, -1.5], [1.15, 2.3, -1.4], 0.06, 0.02],
			[[1.64, 1.2, -1.5], [2.2, 2.1, -1.6], 0.06, 0.02],
			[[1.62, 1.5, -1.5], [1.78, 2.75, -1.5], 0.06, 0.012],
			[[1.35, 1.9, -1.45], [0.95, 2.05, -1.4], 0.03, 0.01],
			[[1.95, 1.7, -1.55], [2.45, 1.8, -1.5], 0.03, 0.01],
			[[1.7, 2.1, -1.5], [1.45, 2.65, -1.5], 0.025, 0.008],
			[[1.72, 2.2, -1.5], [2.08, 2.65, -1.5], 0.025, 0.008],
		]
		return [Math.min(...limbs.map(([a, b, thickA, thickB]) => rod(p, a, b, thickA, thickB))), 99]
	},
	// The whole plant counts as leaves and so takes their colour.
	cactus(p) {
		const arms = [
			[[1.6, 0, -1.4], [1.6, 1.95, -1.4], 0.2],
			[[1.6, 0.85, -1.4], [1.14, 0.95, -1.4], 0.12],
			[[1.14, 0.95, -1.4], [1.14, 1.5, -1.4], 0.12],
			[[1.6, 1.1, -1.4], [2.04, 1.16, -1.4], 0.11],
			[[2.04, 1.16, -1.4], [2.04, 1.75, -1.4], 0.11],
		]
		const ribs = 0.014 * Math.cos(Math.atan2(p[2] + 1.4, p[0] - 1.6) * 14)
		return [99, Math.min(...arms.map(([a, b, thick]) => rod(p, a, b, thick))) - ribs]
	},
	palm(p) {
		const [x, y, z] = p
		let crown = 99
		for (let leaf = 0; leaf < 9; leaf++) {
			const angle = (leaf / 9) * Math.PI * 2 + 0.3
			const [dx, dz] = [Math.cos(angle), Math.sin(angle)]
			const along = (x - 1.5) * dx + (z + 1.4) * dz
			// The leaf rises slightly from 2.5, then bends down to about 2.05 at its tip, where
			// `along` is 0.98.
			const droop = 2.5 + 0.28 * along - 0.75 * along * along
			const across = Math.abs((z + 1.4) * dx - (x - 1.5) * dz)
			const width = 0.15 * Math.sqrt(Math.max(0, along * (0.98 - along) * 4)) + 0.004
			const blade = Math.max(Math.abs(y - droop + across * 0.35) - 0.018, across - width, -along, along - 0.98)
			// The blade's value isn't a true distance, so it is scaled down to make the ray's
			// steps shorter and less likely to jump through the thin leaf.
			crown = Math.min(crown, blade * 0.6)
		}
		return [rod(p, [1.75, 0, -1.4], [1.5, 2.5, -1.4], 0.1, 0.055), crown]
	},
	pine(p) {
		const [x, y, z] = p
		const away = Math.hypot(x - 1.7, z + 1.5)
		let crown = 99
		for (const [base, top, wide] of [
			[0.55, 1.5, 0.72],
			[1.15, 2.1, 0.56],
			[1.75, 2.85, 0.4],
		]) {
			// Each tier is a cone with radius `wide` at `base` and 0 at `top`, cut off flat below.
			const slope = wide / (top - base)
			crown = Math.min(crown, Math.max((away - (top - y) * slope) * 0.75, base - y))
		}
		return [rod(p, [1.7, 0, -1.5], [1.7, 1.2, -1.5], 0.09), crown]
	},
}

/**
 * Returns the distance to the nearest surface and writes its part into `found`. A new object for each of millions of
 * points would be slow.
 */
function nearest(p, props, found) {
	const [x, y, z] = p
	let distance = 99
	let part = 0
	// Only a strictly smaller distance wins, so on a tie the part added first stays.
	const add = (other, name) => {
		if (other < distance) {
			distance = other
			part = PART[name]
		}
	}
	// This is a height above the ground, which on a slope is more than the true distance, hence
	// the factor 0.9.
	const ground = (y - groundAt(props.isSymmetric ? Math.abs(x) : x, z)) * 0.9
	const isPath = Math.abs(props.isSymmetric ? x : x - pathCentre(z)) < 0.42 + 0.05 * Math.sin(z * 5)
	add(z < -8 ? y + 0.38 : ground, z < -8 ? 'water' : isPath ? 'path' : 'grass')

	// Saves the person's many shapes for points far from them. Whatever is added to the person has
	// to fit within 1.2 of the axis in x and z, or it is cut off.
	const isNearPerson = Math.abs(x) < 1.2 && Math.abs(z) < 1.2
	if (isNearPerson) {
		// The coat is bent a little to one side and has folds.
		const folds = 0.022 * Math.sin(Math.atan2(z, x) * 9) * Math.max(0, 1 - y)
		// `0.34 - y` cuts the coat off in a flat hem above the boots.
		add(
			Math.max(rod([x - 0.05 * (1.2 - y) * (1.2 - y), y, z], [0, 0.5, 0], [0, 1.2, 0], 0.37, 0.17) - folds, 0.34 - y),
			'coat',
		)
		add(rod(p, [0.16, 1.22, 0], [0.34, 0.98, 0.06], 0.068), 'coat')
		add(rod(p, [0.34, 0.98, 0.06], [0.2, 1.24, 0.16], 0.055), 'coat')
		add(rod(p, [-0.15, 1.22, 0], [-0.27, 0.82, 0.04], 0.07, 0.055), 'coat')
		add(rod(p, [-0.1, 0.06, 0], [-0.1, 0.45, 0], 0.07), 'boots')
		add(rod(p, [0.1, 0.06, 0.03], [0.1, 0.45, 0], 0.07), 'boots')
		add(Math.hypot(Math.hypot(x, z) - 0.105, (y - 1.39) * 0.8) - 0.058, 'scarf')
		const blown = 1.36 + 0.05 * Math.sin(x * 9)
		add(
			Math.max(Math.abs(y - blown + x * 0.18) - 0.07, Math.abs(z - 0.12 - x * 0.1) - 0.022, -x - 0.66, x + 0.05) * 0.7,
			'scarf',
		)
		add(sphere(x, (y - 1.56) * 0.92, z, 0.148), 'hair')
		add(sphere(x, y - 1.725, z - 0.02, 0.072), 'hair')
	}
	// The umbrella leans back a little.
	const [ux, uy, uz] = [x - 0.13, y - 1.62, z - 0.05]
	if (length3(ux, uy, uz) < 1.3) {
		const around = Math.atan2(uz, ux)
		const rim = 0.4 + 0.045 * Math.abs(Math.sin(around * 4))
		const dome = Math.max(Math.abs(length3(ux, uy * 1.05, uz) - 0.94) - 0.012, rim - uy)
		// The angle gives numbers from 4 to 12, so the two colours alternate over eight panels.
		// Their seams meet the lowest points of the rim, where the sine above is 0.
		add(dome * 0.85, Math.floor((around / Math.PI) * 4 + 8) % 2 ? 'canopyA' : 'canopyB')
		add(rod(p, [0.2, 1.16, 0.16], [0.13, 2.62, 0.05], 0.014), 'metal')
	}
	// Mirroring x puts the same plant on both sides of a symmetric scene, which then ends here
	// without lamp or house.
	const [trunk, leaves] = PLANTS[props.plant](props.isSymmetric ? [Math.abs(x), y, z] : p)
	add(trunk, 'trunk')
	add(leaves * 0.85, 'leaves')
	if (props.isSymmetric) {
		found.part = part
		return distance
	}

	add(rod(p, [-1.4, 0, -0.7], [-1.4, 2.35, -0.7], 0.045, 0.03), 'metal')
	add(rod(p, [-1.4, 0, -0.7], [-1.4, 0.22, -0.7], 0.09, 0.05), 'metal')
	add(box(x + 1.4, y - 2.52, z + 0.7, 0.11, 0.15, 0.11, 0.03), 'lamp')
	add(Math.max(Math.hypot(x + 1.4, z + 0.7) * 0.8 - (2.84 - y) * 0.6, 2.67 - y), 'metal')

	const [hx, hy, hz] = [x + 2.75, y - 0.42, z + 4.6]
	add(box(hx, hy, hz, 0.85, 0.62, 0.6), 'wall')
	// A curved roof lifts towards its ends, by about 0.26 at 1.05 from the middle.
	const eaves = props.roof === 'curved' ? 0.24 * hx * hx : 0
	add(
		Math.max((Math.abs(hz) * 0.75 + (hy - 0.62 - eaves) - 0.55) * 0.72, 0.56 + eaves - hy, Math.abs(hx) - 1.05),
		'roof',
	)
	// `Math.abs(hx)` makes two windows from one box, on the front wall.
	add(box(Math.abs(hx) - 0.42, hy - 0.05, hz - 0.6, 0.17, 0.2, 0.02), 'window')

	found.part = part
	return distance
}

const EYE = [0.08, 1.42, 4.9]
const LENS = 1.95
/**
 * At this height a ray in the middle column meets the water after about 58.5 units, just before
 * `traceScene` gives up at 60. Keep it in step with the eye's height, `LENS` and the water level.
 */
const HORIZON = -0.06

/** The height of the horizon's outline at `u`, which goes from -1.4 to 1.4 across the picture. */
const RIDGES = {
	// Layer 0 is the farthest and highest. The offsets by layer give each its own outline.
	mountains: (u, layer) => {
		const peaks = [0.34, 0.24, 0.12][layer]
		const rough = cloudy(u * [1.4, 2.1, 3.2][layer] + layer * 31.7 + 5, layer * 7.7, 6)
		return HORIZON + peaks * (0.15 + 1.45 * rough) * (0.75 + 0.25 * Math.cos(u * 1.7 + layer * 2))
	},
	peaks: (u, layer) => {
		const width = [0.27, 0.19, 0.14][layer]
		const tower = Math.floor(u / width + layer * 0.37)
		const inside = (u / width + layer * 0.37 - tower) * 2 - 1
		const tall = [0.2, 0.14, 0.06][layer] + [0.62, 0.42, 0.2][layer] * hash(tower, layer + 3)
		return HORIZON + tall * Math.max(0, 1 - inside ** 4) + 0.05 * cloudy(u * 14, layer)
	},
	mesas: (u, layer) => {
		const rise = cloudy(u * [1.8, 2.4, 3][layer] + layer * 13 + 2, 3.3, 3)
		// Cuts the noise off on both sides, which makes flat tops with steep flanks: 0.42 and less
		// is the foot, 0.54 is already the full height.
		const flat = Math.max(0, Math.min(1, (rise - 0.42) * 9))
		return HORIZON + [0.34, 0.22, 0.1][layer] * flat + 0.02 + 0.012 * cloudy(u * 20, layer)
	},
	city: (u, layer) => {
		const width = [0.13, 0.1, 0.075][layer]
		const house = Math.floor(u / width + layer * 0.4)
		const gap = u / width + layer * 0.4 - house
		const tall = hash(house * 3.1, layer * 9.7 + 1)
		// Only the tallest houses carry a spire, over the middle 8% of their width.
		const spire = tall > 0.75 && Math.abs(gap - 0.5) < 0.04 ? 0.12 : 0
		return HORIZON + [0.3, 0.2, 0.1][layer] + [0.42, 0.3, 0.14][layer] * tall + spire
	},
}

/** Where the sun or moon is drawn. The scene is lit from `LIGHT` instead, or the person would only be a silhouette. */
export const SUN = { u: -0.42, v: 0.42, size: 0.26 }
/**
 * Points towards the light, from the left, above and in front. It has length 1 so that its product
 * with a surface's direction gives the share of light directly.
 */
const LIGHT = (([x, y, z]) => [x, y, z].map((part) => part / length3(x, y, z)))([-0.55, 0.72, 0.42])

/**
 * Finds for each pixel its part, its place, the direction of its surface, and how much light of sky and sun reaches it.
 */
export function traceScene(props) {
	const eye = [props.isSymmetric ? 0 : EYE[0], EYE[1], EYE[2]]
	const count = WIDTH * HEIGHT
	const scene = {
		part: new Uint8Array(count),
		depth: new Float32Array(count),
		x: new Float32Array(count),
		y: new Float32Array(count),
		z: new Float32Array(count),
		nx: new Float32Array(count),
		ny: new Float32Array(count),
		nz: new Float32Array(count),
		sun: new Float32Array(count),
		open: new Float32Array(count),
	}
	const found = { part: 0 }
	const at = [0, 0, 0]
	// Each call reuses `at` and overwrites `found`, which avoids new objects but makes
	// `found.part` valid only until the next call.
	const ask = (x, y, z) => {
		at[0] = x
		at[1] = y
		at[2] = z
		return nearest(at, props, found)
	}
	for (let row = 0; row < HEIGHT; row++) {
		const v = 1 - (2 * (row + 0.5)) / HEIGHT
		for (let column = 0; column < WIDTH; column++) {
			const u = (2 * (column + 0.5) - WIDTH) / HEIGHT
			const pixel = row * WIDTH + column
			const long = length3(u, v, LENS)
			const [dx, dy, dz] = [u / long, v / long, -LENS / long]
			// Skips the empty space before the eye; nothing closer than 2.5 is drawn. The ground
			// at the bottom edge is about 3.1 away.
			let far = 2.5
			let isHit = false
			// Moves on by the distance to the nearest surface, since no surface can lie closer. A
			// ray that runs out of steps counts as a miss.
			for (let step = 0; step < 140 && far < 60; step++) {
				const distance = ask(eye[0] + dx * far, eye[1] + dy * far, eye[2] + dz * far)
				// The tolerance grows with the distance and stays at about half a pixel.
				if (distance < 0.0006 * far) {
					isHit = true
					break
				}
				far += distance
			}
			if (!isHit) {
				let part = 0
				// Goes from the nearest layer to the farthest, so the first hit hides those behind
				// it.
				for (const layer of [2, 1, 0]) {
					if (v < RIDGES[props.horizon](props.isSymmetric ? Math.abs(u) : u, layer)) {
						part = PART.ridge0 + layer
						break
					}
				}
				// Everything below the horizon is water.
				scene.part[pixel] = v < HORIZON ? PART.water : part
				// The ridges get 90, 78 and 66 from far to near. All lie beyond `FAR`, so
				// `paintScene` leaves them unlit and only adds fog.
				scene.depth[pixel] = part ? 90 - 12 * (part - 1) : 100
				scene.ny[pixel] = 1
				scene.open[pixel] = 1
				scene.sun[pixel] = 1
				continue
			}
			const [x, y, z] = [eye[0] + dx * far, eye[1] + dy * far, eye[2] + dz * far]
			// Asks again at the hit point, and the part is read at once because the calls for the
			// direction below overwrite it.
			const here = ask(x, y, z)
			scene.part[pixel] = found.part
			const e = 0.002
			let [nx, ny, nz] = [ask(x + e, y, z) - here, ask(x, y + e, z) - here, ask(x, y, z + e) - here]
			const size = length3(nx, ny, nz) || 1
			nx /= size
			ny /= size
			nz /= size
			let open = 0
			// Compares the free space along the surface's direction with the distance gone: a
			// surface 0.08 away at a reach of 0.16 counts as half open. Corners and folds thus get
			// darker.
			for (const reach of [0.06, 0.16, 0.34])
				open += Math.min(1, Math.max(0, ask(x + nx * reach, y + ny * reach, z + nz * reach) / reach))
			let sun = 1
			// Walks towards the light and keeps the narrowest gap, which softens the shadow's
			// edge: a gap of 0.05 at a reach of 1 leaves 0.7. The small offset keeps a surface
			// from shading itself, and the smallest step of 0.03 guarantees progress.
			for (let reach = 0.03; reach < 5 && sun > 0.02; ) {
				const distance = ask(
					x + nx * 0.01 + LIGHT[0] * reach,
					y + ny * 0.01 + LIGHT[1] * reach,
					z + nz * 0.01 + LIGHT[2] * reach,
				)
				sun = Math.min(sun, Math.max(0, (distance * 14) / reach))
				reach += Math.max(0.03, distance)
			}
			scene.depth[pixel] = far
			scene.x[pixel] = x
			scene.y[pixel] = y
			scene.z[pixel] = z
			scene.nx[pixel] = nx
			scene.ny[pixel] = ny
			scene.nz[pixel] = nz
			scene.open[pixel] = open / 3
			// A surface turned away from the light gets 0, whatever the shadow says.
			scene.sun[pixel] = sun * Math.max(0, nx * LIGHT[0] + ny * LIGHT[1] + nz * LIGHT[2])
		}
	}
	return scene
}
