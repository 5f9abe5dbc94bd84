import { mkdir, rm, stat } from 'node:fs/promises'
import { join, parse } from 'node:path'
import { fewAtOnce } from '#shared'
import { assetThumbsDir } from '../../core/paths'
import { renameWhenFree } from '../../core/renameWhenFree'

const RESIZABLE_ASSET_EXTS = ['.png', '.jpg', '.jpeg', '.webp']
const JPEG_QUALITY = 82

/** Fewer than the threads that Node.js has for file access, so that other files needn't wait. */
const DRAWN_AT_ONCE = 3

/** Runs a task that draws pictures with `sharp`, once fewer than `DRAWN_AT_ONCE` others are running. */
export const drawInTurn = fewAtOnce(DRAWN_AT_ONCE)

const underWay = new Map<string, Promise<string | undefined>>()

/** The path of a copy that is `width` pixels wide. `undefined` if the original file is to be shown. */
export function resizedAssetPath(source: string, width: number): Promise<string | undefined> {
	const { name, ext } = parse(source)
	const copy = join(assetThumbsDir, `${name}@${width}w${ext.toLowerCase()}`)
	const making = underWay.get(copy) ?? findOrMake(source, copy, width).finally(() => underWay.delete(copy))
	underWay.set(copy, making)
	return making
}

async function findOrMake(source: string, copy: string, width: number): Promise<string | undefined> {
	if (!RESIZABLE_ASSET_EXTS.includes(parse(copy).ext)) return undefined
	try {
		const [original, made] = await Promise.all([stat(source), stat(copy).catch(() => undefined)])
		if (made && made.mtimeMs >= original.mtimeMs) return copy
		return (await drawInTurn(() => resize(source, copy, width))) ? copy : undefined
	} catch {
		return undefined
	}
}

/** Writes the smaller copy. Returns `false` if the picture isn't wider than `width`. */
async function resize(source: string, copy: string, width: number): Promise<boolean> {
	const sharp = await loadSharp()
	// Cameras store pictures rotated, with a note about their orientation.
	const picture = sharp(source).autoOrient()
	const { autoOrient: shown, hasAlpha } = await picture.metadata()
	if (shown.width <= width) return false
	const resized = picture.resize({ width })
	const isPng = hasAlpha || copy.endsWith('.png')
	await mkdir(assetThumbsDir, { recursive: true, mode: 0o700 })
	const temporary = `${copy}.${process.pid}.tmp`
	try {
		await (isPng ? resized.png() : resized.jpeg({ quality: JPEG_QUALITY })).toFile(temporary)
		await renameWhenFree(temporary, copy)
	} finally {
		await rm(temporary, { force: true })
	}
	return true
}

/** Loaded with the first picture: the start of the app doesn't wait for it. */
export async function loadSharp() {
	const { default: sharp } = await import('sharp')
	sharp.cache(false)
	return sharp
}
