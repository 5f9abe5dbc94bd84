/*
 * Turns the geometry from `traceScene` into three floats per pixel, row by row from the top. Sky
 * comes from a gradient with disc and clouds, water mixes its own colour with that sky, and other
 * parts take a flat colour or one lit by sky, sun, lamp and rim. Fog then blends in by depth.
 */
import { clamp, mix, rgb } from './effects.mjs'
import { cloudy, HEIGHT, PARTS, SUN, WIDTH } from './scene.mjs'

const FAR = 50

/** Draws the scene in the colours and the light of a look. Its effects come after that. */
export function paintScene(scene, look) {
	const { sky, sun, light, fog, clouds, surface } = look
	// Keeps the order of `PARTS`, so an index from `scene.part` finds its colour. A part without a
	// colour works only as sky or where `surface` gives one.
	const colors = PARTS.map((part) => look.colors[part] && rgb(look.colors[part]))
	const [top, bottom] = sky.map(rgb)
	const [sunColor, skyColor, fogColor, lampColor] = [light.sun, light.sky, fog.color, look.colors.lamp].map(rgb)
	const disc = sun && { ...SUN, ...sun, color: rgb(sun.color) }
	const cloudColor = clouds && rgb(clouds.color)
	const picture = new Float32Array(WIDTH * HEIGHT * 3)

	const skyAt = (u, v) => {
		const height = clamp((v + 0.08) / 1.05) ** 0.8
		const color = bottom.map((value, channel) => mix(value, top[channel], height))
		if (disc) {
			const away = Math.hypot(u - disc.u, v - disc.v) / disc.size
			// The halo starts at the disc's edge and fades: at two radii the default leaves 0.35 *
			// exp(-1.7), about 0.06.
			const share = clamp((1 - away) * 60) + (away > 1 ? (disc.halo ?? 0.35) * Math.exp(-(away - 1) * 1.7) : 0)
			for (let channel = 0; channel < 3; channel++)
				color[channel] = mix(color[channel], disc.color[channel], clamp(share))
		}
		if (clouds) {
			const shape = cloudy(u * 1.5 * (clouds.size ?? 1) + 3, v * 3.4 * (clouds.size ?? 1), 6)
			const share =
				clamp((shape - (clouds.from ?? 0.5)) * (clouds.sharp ?? 4)) * (clouds.amount ?? 0.9) * clamp((v + 0.1) * 4)
			const under = cloudy(u * 1.5 * (clouds.size ?? 1) + 3, (v + 0.05) * 3.4 * (clouds.size ?? 1), 6)
			const lit = 1 + clamp((shape - under) * 2.2, -0.22, 0.12)
			for (let channel = 0; channel < 3; channel++)
				color[channel] = mix(color[channel], cloudColor[channel] * lit, share)
		}
		return color
	}

	for (let row = 0, pixel = 0; row < HEIGHT; row++) {
		const v = 1 - (2 * (row + 0.5)) / HEIGHT
		for (let column = 0; column < WIDTH; column++, pixel++) {
			const u = (2 * (column + 0.5) - WIDTH) / HEIGHT
			const part = PARTS[scene.part[pixel]]
			const depth = scene.depth[pixel]
			const place = { u, v, x: scene.x[pixel], y: scene.y[pixel], z: scene.z[pixel], depth, column, row }
			let color
			if (part === 'sky') color = skyAt(u, v)
			else if (part === 'water') {
				const wave = (cloudy(u * 3, v * 60, 3) - 0.45) * (look.waves ?? 0.12)
				// Flips the sky about the horizon: without a wave, `v` = -0.5 shows the sky at
				// 0.66.
				const mirrored = skyAt(u + wave * 0.5, -0.14 - v * 1.6 + wave)
				color = colors[scene.part[pixel]].map((value, channel) => mix(value, mirrored[channel], look.mirror ?? 0.6))
			} else {
				const own = surface?.(part, place)
				// The copy matters, because the light below multiplies `color` in place and would
				// otherwise change the shared palette for later pixels.
				color = own ? rgb(own) : [...colors[scene.part[pixel]]]
				const isFlat = depth > FAR || part === 'lamp' || part === 'window'
				if (!isFlat) {
					let fall = scene.sun[pixel]
					if (light.steps) fall = Math.round(fall * light.steps) / light.steps
					const open = light.steps ? (scene.open[pixel] > 0.62 ? 1 : 0.8) : scene.open[pixel]
					// The light sits 0.5 in front of the lamp's box. The 0.5 in the divisor below
					// keeps it finite there.
					const away = Math.hypot(place.x + 1.4, place.y - 2.5, place.z + 0.2)
					const lamp = ((light.lamp ?? 0) / (0.5 + away * away)) * (light.steps ? 1 : 0.55 + 0.45 * scene.open[pixel])
					const rim = (light.rim ?? 0) * clamp(1 - Math.abs(scene.nz[pixel])) ** 3
					for (let channel = 0; channel < 3; channel++) {
						color[channel] *=
							skyColor[channel] * open + sunColor[channel] * fall + lampColor[channel] * lamp + rim * skyColor[channel]
					}
				}
			}
			if (part !== 'sky' && part !== 'lamp') {
				// The clamp comes before the power, as a negative base would give NaN. With the
				// defaults, depth 34 gets 0.5 ** 0.7, about 0.62 of the amount.
				const share = fog.amount * clamp((depth - (fog.from ?? 4)) / 60) ** (fog.curve ?? 0.7)
				for (let channel = 0; channel < 3; channel++)
					color[channel] = mix(color[channel], fogColor[channel], clamp(share))
			}
			picture.set(color, pixel * 3)
		}
	}
	return picture
}
