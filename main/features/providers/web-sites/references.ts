import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, type Why } from '#shared'
import { withTempDir } from '../../../core/withTempDir'
import { sniffImageType } from './media'

/** Sites look at the ending, not into the file. */
const ENDINGS = new Map([
	['image/png', 'png'],
	['image/jpeg', 'jpg'],
	['image/webp', 'webp'],
	['image/bmp', 'bmp'],
	['image/gif', 'gif'],
])

interface Naming {
	/** Without its ending. */
	name(index: number): string
	sniff?(bytes: Uint8Array): string | undefined
	/** For a picture of another type. */
	refusal: Why
}

/** Puts pictures where a browser can pick them, until the order is through: it reads them when the site asks for them. */
export async function withReferenceFiles<Result>(
	images: readonly Uint8Array[],
	{ name, sniff = sniffImageType, refusal }: Naming,
	order: (paths: string[]) => Promise<Result>,
): Promise<Result> {
	if (images.length === 0) return await order([])
	const files = images.map((bytes, index) => {
		const ending = ENDINGS.get(sniff(bytes) ?? '')
		if (!ending) throw new Failure(refusal)
		return { bytes, file: `${name(index)}.${ending}` }
	})
	return await withTempDir('vellora-references-', async (folder) => {
		const write = async ({ bytes, file }: (typeof files)[number], index: number) => {
			// A folder each: some sites get several of one name.
			const own = join(folder, String(index))
			await mkdir(own)
			await writeFile(join(own, file), bytes)
			return join(own, file)
		}
		return await order(await Promise.all(files.map(write)))
	})
}
