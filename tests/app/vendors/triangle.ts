const corners = Float32Array.of(0, 0, 0, 1, 0, 0, 0, 1, 0)

const scene = {
	asset: { version: '2.0' },
	scene: 0,
	scenes: [{ nodes: [0] }],
	nodes: [{ mesh: 0 }],
	meshes: [{ primitives: [{ attributes: { POSITION: 0 } }] }],
	accessors: [{ bufferView: 0, componentType: 5126, count: 3, type: 'VEC3', min: [0, 0, 0], max: [1, 1, 0] }],
	bufferViews: [{ buffer: 0, byteLength: corners.byteLength }],
	buffers: [{ byteLength: corners.byteLength }],
}

/** A part of a GLB file: its length, its name, and its content. */
function chunk(name: string, content: Buffer): Buffer {
	const head = Buffer.alloc(8)
	head.writeUInt32LE(content.length)
	head.write(name, 4, 'latin1')
	return Buffer.concat([head, content])
}

function binaryGltf(): Uint8Array {
	const json = JSON.stringify(scene)
	const text = json.padEnd(Math.ceil(json.length / 4) * 4)
	const chunks = [chunk('JSON', Buffer.from(text)), chunk('BIN\0', Buffer.from(corners.buffer))]
	const head = Buffer.from('glTF\x02\0\0\0\0\0\0\0', 'latin1')
	const file = Buffer.concat([head, ...chunks])
	file.writeUInt32LE(file.length, 8)
	return new Uint8Array(file)
}

/** A visible 3-D model with a single triangle, as a GLB file. */
export const TRIANGLE = binaryGltf()
