import { chmodSync, cpSync, existsSync, mkdirSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { PACKAGES_BESIDE_BUNDLE } from '../build.mjs'
import { root } from '../setup.mjs'

const isWindows = process.platform === 'win32'

/** Fills a folder with all that the built app needs to run on this kind of computer. */
export function makeAppFolder(folder, release) {
	mkdirSync(folder, { recursive: true })
	const write = (name, text) => writeFileSync(join(folder, name), text)
	copy(join(root, 'dist'), join(folder, 'dist'), (path) => path !== 'built-from')
	copyPackages(folder)
	copyNode(folder)
	write('package.json', '{ "type": "module" }\n')
	write('start.mjs', "process.setSourceMapsEnabled(true)\nawait import('./dist/main/main.js')\n")
	write('release.json', JSON.stringify(release))
	if (!isWindows) {
		write(
			'vellora',
			'#!/bin/sh\napp=$(dirname "$(readlink -f "$0")")\nexec "$app/node" "$app/dist/launcher/launcher.js" "$@"\n',
		)
		chmodSync(join(folder, 'vellora'), 0o755)
	}
	openToAll(folder)
}

const copy = (from, to, isWanted = () => true) =>
	cpSync(from, to, { recursive: true, dereference: true, filter: (path) => isWanted(relative(from, path)) })

/** Files of packages that the built app doesn't need. */
const UNUSED_FILES = /\.(map|d\.[cm]?ts)$/
/** Folders and files that the built app doesn't need, by package. */
const UNUSED_OF = {
	'better-sqlite3': new RegExp(`^(deps|src|prebuilds/(?!${process.platform}-${process.arch}\\.))`),
	'pdfjs-dist': /^(build|image_decoders|types|web)$/,
}

function copyPackages(folder) {
	for (const path of findPackages()) {
		const unused = UNUSED_OF[path.split(`node_modules${sep}`).at(-1)]
		copy(join(root, path), join(folder, path), (inside) => {
			// `findPackages` returns the packages inside this one too.
			if (inside === 'node_modules' || UNUSED_FILES.test(inside)) return false
			return !unused?.test(inside.replaceAll(sep, '/'))
		})
	}
}

/** The paths of the packages that aren't bundled, and of all packages that they need. */
function findPackages() {
	const found = new Set()
	const add = (name, from) => {
		const path = findPackage(name, from)
		// npm leaves out packages that are for other systems.
		if (!path || name.startsWith('@types/') || found.has(path)) return
		found.add(path)
		const { dependencies, optionalDependencies } = JSON.parse(readFileSync(join(root, path, 'package.json'), 'utf8'))
		for (const needed of Object.keys({ ...dependencies, ...optionalDependencies })) add(needed, path)
	}
	for (const name of PACKAGES_BESIDE_BUNDLE) add(name, '.')
	return found
}

/** Looks for a package in the same order as Node.js: inside the package `from`, then in each folder above it. */
function findPackage(name, from) {
	const path = join(from, 'node_modules', name)
	if (existsSync(join(root, path, 'package.json'))) return path
	return from === '.' ? undefined : findPackage(name, dirname(from))
}

/** Copies the Node.js that runs this script, because users may have none or an older one. */
function copyNode(folder) {
	if (Object.entries(process.config.variables).some(([name, value]) => name.startsWith('node_shared') && value)) {
		throw new Error('This Node.js needs a library of its system. Make the release with one from nodejs.org.')
	}
	const program = join(folder, isWindows ? 'node.exe' : 'node')
	cpSync(process.execPath, program, { dereference: true })
	if (isWindows) hideConsole(program)

	const places = [join(process.execPath, '../LICENSE'), join(process.execPath, '../../LICENSE')]
	const nodeLicense = [...places, '/usr/share/doc/nodejs/LICENSE'].find(existsSync)
	if (!nodeLicense) throw new Error(`The license of Node.js is missing: it belongs to ${places[1]}`)
	const licenses = join(folder, 'licenses')
	cpSync(join(root, 'scripts/release/licenses'), licenses, { recursive: true })
	cpSync(nodeLicense, join(licenses, 'node.txt'), { dereference: true })
}

/** Marks the program as one with windows. Otherwise Windows would open a console for it. */
function hideConsole(program) {
	const bytes = readFileSync(program)
	const SUBSYSTEM_OFFSET = 92
	bytes.writeUInt16LE(2, bytes.readUInt32LE(0x3c) + SUBSYSTEM_OFFSET)
	writeFileSync(program, bytes)
}

/** Lets all users of a computer read the files, even if the files made on this computer are private by default. */
export function openToAll(folder) {
	chmodSync(folder, 0o755)
	for (const entry of readdirSync(folder, { withFileTypes: true })) {
		const path = join(folder, entry.name)
		if (entry.isDirectory()) openToAll(path)
		else chmodSync(path, statSync(path).mode & 0o100 ? 0o755 : 0o644)
	}
}
