/*
 * Checks how stored transforms are repaired, how clip names are read from model files, and how the
 * camera is set for an empty model. Small files are built in memory and served through a stubbed
 * `fetch`, so the real parser runs on them.
 */
import { Group, PerspectiveCamera } from 'three'
import { expect, test, vi } from 'vitest'
import { frameModel } from './frameModel'
import { readGltfClipNames } from './gltfFile'
import { IDENTITY_TRANSFORM, sanitizeModelTransform } from './modelTransform'

// 190 wraps to -170, and 180 becomes -180 because the range excludes 180. The string '90' and NaN
// aren't finite numbers, so they become 0.
test.each([
	[undefined, {}],
	[{ rotation: { x: 190, y: 180, z: -180 } }, { rotation: { x: -170, y: -180, z: -180 } }],
	[{ rotation: { x: 360, y: '90', z: Number.NaN } }, {}],
	[
		{ position: { x: -3, y: Infinity }, scale: { x: 0, y: 1000 } },
		{ position: { x: -3, y: 0, z: 0 }, scale: { x: 0.01, y: 100, z: 1 } },
	],
])('a model stored as %j stands as %j', (stored, shown) => {
	expect(sanitizeModelTransform(stored)).toStrictEqual({ ...IDENTITY_TRANSFORM, ...shown })
})

const chunk = (type: string, text: string) => {
	const size = new Uint8Array(Uint32Array.of(text.length).buffer)
	return [size, type, text]
}
/**
 * The four letters and eight zero bytes fill the 12-byte header, of which the reader checks only
 * the letters.
 */
const glb = (...chunks: (string | Uint8Array)[][]) =>
	new Blob([`glTF${'\0'.repeat(8)}`, ...chunks.flat()] as BlobPart[])
const clips = JSON.stringify({ animations: [{}, { name: 'Walk' }, { name: '' }] })

// The cut file keeps 20 bytes of JSON after 20 bytes of headers, but its chunk claims 47. The
// reader stops there and finds no names.
test.each([
	['a GLB file', glb(chunk('BIN\0', 'abc'), chunk('JSON', clips)), ['动画 1', 'Walk', '动画 3']],
	['a text file', new Blob([clips]), ['动画 1', 'Walk', '动画 3']],
	['a model at rest', new Blob(['{}']), []],
	['a GLB file that was cut off', glb(chunk('JSON', clips)).slice(0, 40), []],
])('the clips of %s have names', async (_, file, names) => {
	vi.stubGlobal('fetch', async () => new Response(file))
	expect(await readGltfClipNames('vellora-asset://asset/a')).toEqual(names)
})

test('a model without size is looked at as if it had one', () => {
	// The empty group yields a box of size 0, so the unit box from (-1, 0, -1) to (1, 2, 1)
	// replaces it, with its centre at (0, 1, 0).
	const camera = new PerspectiveCamera(45)
	expect(frameModel(camera, new Group()).toArray()).toEqual([0, 1, 0])
	expect(camera.position.length()).toBeGreaterThan(3)
})
