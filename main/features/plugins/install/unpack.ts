import { createReadStream, createWriteStream } from 'node:fs'
import { mkdir, readdir, readlink, realpath, symlink } from 'node:fs/promises'
import { dirname, join, relative, resolve, sep } from 'node:path'
import { text } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { createGunzip } from 'node:zlib'
import type { Entry, ZipFile } from 'yauzl'
import { errorText, Failure, reason, whyOf } from '#shared'

const MAX_FILES = 20_000

export type ArchiveKind = 'zip' | 'gzip'

/** Recognises a zip or gzip file by its first bytes. `undefined` for any other file. */
export function archiveKindOf(head: Buffer): ArchiveKind | undefined {
	if (head.length >= 4 && head.toString('latin1', 0, 2) === 'PK') return 'zip'
	return head[0] === 0x1f && head[1] === 0x8b ? 'gzip' : undefined
}

/** Throws if the unpacked files are too large or too many, because even a small archive can fill the disk. */
function assertFits(maxMb: number, bytes: number, files = 0): void {
	if (bytes > maxMb * 1024 * 1024 || files > MAX_FILES) {
		throw new Failure(reason('archiveTooLarge', { size: maxMb, files: MAX_FILES }))
	}
}

interface Link {
	/** From the archive's root. */
	path: string
	/** Relative to the link's own folder. */
	target: string
}

const leadsOutError = ({ path, target }: Link) => new Failure(reason('archiveLeadsOut', { link: path, target }))
const liesIn = (root: string, path: string) => path === root || path.startsWith(root + sep)

function assertStaysInside(link: Link): void {
	const root = resolve('/archive')
	if (!liesIn(root, resolve(root, dirname(link.path), link.target))) throw leadsOutError(link)
}

/** Unpacks the archive into a new folder. Throws if the content is too large or leads out of the folder. */
export async function unpackArchive(archive: string, kind: ArchiveKind, folder: string, maxMb = 1024): Promise<void> {
	await mkdir(folder)
	try {
		await (kind === 'zip' ? unpackZip : unpackTar)(archive, folder, maxMb)
	} catch (error) {
		const why = errorText(error)
		// An error that has a text for the user, or that comes from the system, such as a full disk, is passed on. Any
		// other error is reported as a damaged archive.
		const isTold = typeof whyOf(error) === 'object' || (error as NodeJS.ErrnoException).syscall !== undefined
		throw isTold ? error : new Failure(reason('archiveDamaged', { why }), { cause: error })
	}
	await assertLinksStayInside(folder)
}

async function unpackZip(archive: string, folder: string, maxMb: number): Promise<void> {
	const { openPromise } = await import('yauzl')
	const zip = await openPromise(archive, { lazyEntries: true, autoClose: false })
	try {
		const entries: Entry[] = []
		let size = 0
		assertFits(maxMb, size, zip.entryCount)
		// `yauzl` throws for names that lead out of the folder, and for files that are larger than the archive says.
		for await (const entry of zip.eachEntry()) {
			size += entry.uncompressedSize
			entries.push(entry)
			assertFits(maxMb, size)
		}
		// Links are created last, after all folders, so that no file and no other link is written through a link.
		const links = entries.filter(isLink)
		for (const entry of entries.filter((entry) => !isLink(entry))) await writeEntry(zip, entry, folder)
		for (const { fileName } of links) await mkdir(dirname(join(folder, fileName)), { recursive: true })
		for (const entry of links) {
			const link = { path: entry.fileName, target: await text(await zip.openReadStreamPromise(entry)) }
			assertStaysInside(link)
			await symlink(link.target, join(folder, link.path))
		}
	} finally {
		zip.close()
	}
}

const modeOf = ({ externalFileAttributes }: Entry): number => externalFileAttributes >>> 16
const isLink = (entry: Entry): boolean => (modeOf(entry) & 0o170000) === 0o120000

async function writeEntry(zip: ZipFile, entry: Entry, folder: string): Promise<void> {
	const path = join(folder, entry.fileName)
	if (entry.fileName.endsWith('/')) {
		await mkdir(path, { recursive: true })
		return
	}
	await mkdir(dirname(path), { recursive: true })
	const mode = modeOf(entry) & 0o111 ? 0o755 : 0o644
	await pipeline(await zip.openReadStreamPromise(entry), createWriteStream(path, { mode }))
}

async function unpackTar(archive: string, folder: string, maxMb: number): Promise<void> {
	const tar = await import('tar')
	const file = `${archive}.tar`
	let size = 0
	async function* count(chunks: AsyncIterable<Uint8Array>) {
		for await (const chunk of chunks) {
			size += chunk.length
			assertFits(maxMb, size)
			yield chunk
		}
	}
	await pipeline(createReadStream(archive), createGunzip(), count, createWriteStream(file))
	// Finds links that lead out of the folder before `tar.extract` does, because its error would be reported as a damaged
	// archive.
	const links: Link[] = []
	let files = 0
	await tar.list({
		file,
		strict: true,
		onReadEntry: ({ type, path, linkpath = '' }) => {
			files++
			if (type === 'SymbolicLink') links.push({ path, target: linkpath })
			// Hard links store their target relative to the archive's root.
			if (type === 'Link') links.push({ path, target: relative(dirname(path), linkpath) })
		},
	})
	assertFits(maxMb, size, files)
	links.forEach(assertStaysInside)
	await tar.extract({ file, cwd: folder, strict: true, preserveOwner: false })
}

/** Follows each link on the disk, because a link may also lead out of the folder through another link. */
async function assertLinksStayInside(folder: string): Promise<void> {
	const root = await realpath(folder)
	const entries = await readdir(root, { withFileTypes: true, recursive: true })
	for (const entry of entries.filter((entry) => entry.isSymbolicLink())) {
		const path = join(entry.parentPath, entry.name)
		const target = await realpath(path).catch(() => undefined)
		if (target && !liesIn(root, target)) {
			throw leadsOutError({ path: relative(root, path), target: await readlink(path) })
		}
	}
}
