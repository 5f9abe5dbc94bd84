import { crc32, deflateRawSync } from 'node:zlib'

export interface ZipEntry {
	content: string | Uint8Array
	/** The entry is a link, and its content is the link's target. */
	isLink?: boolean
	/** A wrong size that the archive gives for the file. */
	size?: number
}

/** Makes a zip archive. The files are given by name. */
export function zipOf(files: Record<string, ZipEntry['content'] | ZipEntry>): Buffer {
	const bodies: Buffer[] = []
	const index: Buffer[] = []
	let offset = 0
	for (const [name, file] of Object.entries(files)) {
		const entry: ZipEntry = typeof file === 'string' || file instanceof Uint8Array ? { content: file } : file
		const isPacked = entry.size !== undefined
		const bytes = isPacked ? deflateRawSync(entry.content) : Buffer.from(entry.content)
		const path = Buffer.from(name)
		const common = Buffer.alloc(26)
		common.writeUInt16LE(20, 0)
		common.writeUInt16LE(isPacked ? 8 : 0, 4)
		common.writeUInt32LE(crc32(entry.content), 10)
		common.writeUInt32LE(bytes.length, 14)
		common.writeUInt32LE(entry.size ?? bytes.length, 18)
		common.writeUInt16LE(path.length, 22)
		const rest = Buffer.alloc(14)
		rest.writeUInt32LE(((entry.isLink ? 0o120777 : 0o100644) << 16) >>> 0, 6)
		rest.writeUInt32LE(offset, 10)
		const body = Buffer.concat([Buffer.from('PK\x03\x04'), common, path, bytes])
		// The lowest two bytes are the attributes of MS-DOS.
		index.push(Buffer.concat([Buffer.from('PK\x01\x02\x14\x03', 'latin1'), common, rest, path]))
		bodies.push(body)
		offset += body.length
	}
	const list = Buffer.concat(index)
	const end = Buffer.alloc(22)
	end.write('PK\x05\x06', 'latin1')
	end.writeUInt16LE(index.length, 8)
	end.writeUInt16LE(index.length, 10)
	end.writeUInt32LE(list.length, 12)
	end.writeUInt32LE(offset, 16)
	return Buffer.concat([...bodies, list, end])
}
