/*
 * Paints one scene in the look of each requested style and saves a JPEG per style. Tracing depends
 * on a look's props alone, so looks with equal props share one traced scene.
 */
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import sharp from 'sharp'
import { root } from './setup.mjs'
import { LOOKS } from './style-covers/looks.mjs'
import { paintScene } from './style-covers/paint.mjs'
import { HEIGHT, traceScene, WIDTH } from './style-covers/scene.mjs'

/**
 * Draws the covers of the built-in styles. `node scripts/draw-style-covers.mjs noir anime` draws only these two, and
 * without names it draws all.
 */

const folder = join(root, 'renderer/public/style-thumbs')
const names = process.argv.length > 2 ? process.argv.slice(2) : Object.keys(LOOKS)
const scenes = new Map()

mkdirSync(folder, { recursive: true })
for (const name of names) {
	const look = LOOKS[name]
	const key = JSON.stringify(look.props)
	if (!scenes.has(key)) scenes.set(key, traceScene(look.props))
	const scene = scenes.get(key)
	const picture = paintScene(scene, look)
	// The effects' return values are ignored: they change the picture in place, in the order of
	// their list.
	for (const effect of look.effects) effect(picture, scene)
	// Without the limits, 1.2 would become 306 and wrap around to 50, a dark value.
	const bytes = Uint8Array.from(picture, (value) => Math.max(0, Math.min(255, Math.round(value * 255))))
	await sharp(bytes, { raw: { width: WIDTH, height: HEIGHT, channels: 3 } })
		.resize(640, 480)
		.jpeg({ quality: 82, mozjpeg: true })
		.toFile(join(folder, `${name}.jpg`))
	console.log(name)
}
