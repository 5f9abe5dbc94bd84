import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Failure, type Why } from '#shared'
import { withTempDir } from '../../../core/withTempDir'
import { sniffImageType } from './media'

/** The file name extensions by media type. Sites check the extension. */
const ENDINGS = new Map([
	['image/png', 'png'],
	['image/jpeg', 'jpg'],
	['image/webp', 'webp'],
	['image/bmp', 'bmp'],
	['image/gif', 'gif'],
])

interface Naming {
	/** The file's name without its extension. */
	name(index: number): string
	sniff?(bytes: Uint8Array): string | undefined
	/** The reason to give for a picture of a type that the site doesn't take. */
	refusal: Why
}

/**
 * Writes the pictures to temporary files. They stay until `order` has ended, because the browser reads them only when
 * the site asks for them.
 */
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
			// Each file has its own folder, because some sites get several files of the same name.
			const own = join(folder, String(index))
			await mkdir(own)
			await writeFile(join(own, file), bytes)
			return join(own, file)
		}
		return await order(await Promise.all(files.map(write)))
	})
}
