import { chmod, mkdir, rm, writeFile } from 'node:fs/promises'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { appDir } from '../../core/appDir'
import { launchCommand } from '../../core/launch'
import { userDataDir } from '../../core/paths'
import { runProgram } from '../../core/programs'
import { readPackage } from '../../core/readPackage'

const ENTRY = 'vellora-links.desktop'
const REGISTRY_KEY = 'HKCU\\Software\\Classes\\vellora'

const launcher = join(userDataDir, 'open-link.sh')
const entryFile = join(process.env.XDG_DATA_HOME || join(homedir(), '.local/share'), 'applications', ENTRY)

const forDevelopment = (): boolean => Boolean(process.env.VELLORA_DEV_PROTOCOL) && !readPackage(appDir)

/**
 * Makes the system open `vellora://` links with this app. On Linux, the installed package does that, because an
 * entry that is made here would stay when the package is removed.
 */
export async function registerScheme(): Promise<void> {
	if (process.platform === 'linux' && forDevelopment()) await registerOnLinux(launchCommand())
	if (process.platform === 'win32' && (readPackage(appDir) || forDevelopment())) {
		await registerOnWindows(launchCommand())
	}
	// Nothing is registered on macOS, which passes links to app bundles only.
}

const quoted = (word: string): string => `'${word.replaceAll("'", "'\\''")}'`

async function registerOnLinux(command: string[]): Promise<void> {
	// The command is in a file of its own, because some programs that open links don't understand quotes in the entry.
	const userData = process.env.VELLORA_USER_DATA ? `VELLORA_USER_DATA=${quoted(userDataDir)} ` : ''
	await writeFile(launcher, `#!/bin/sh\n${userData}exec ${command.map(quoted).join(' ')} "$1"\n`)
	await chmod(launcher, 0o700)
	const path = /^[\w./-]+$/.test(launcher) ? launcher : `"${launcher.replace(/["\\$`]/g, '\\$&')}"`
	const lines = [
		'[Desktop Entry]',
		'Type=Application',
		'Name=Vellora',
		'NoDisplay=true',
		`Exec=${path} %u`,
		'MimeType=x-scheme-handler/vellora;',
	]
	await mkdir(join(entryFile, '..'), { recursive: true })
	await writeFile(entryFile, `${lines.join('\n')}\n`)
	// If `xdg-mime` is missing, the desktop still finds the entry by its `MimeType`.
	await runProgram('xdg-mime', ['default', ENTRY, 'x-scheme-handler/vellora']).catch(() => {})
}

async function registerOnWindows(command: string[]): Promise<void> {
	const add = (key: string, ...value: string[]) => runProgram('reg', ['add', key, ...value, '/f'])
	await add(REGISTRY_KEY, '/ve', '/d', 'URL:Vellora')
	await add(REGISTRY_KEY, '/v', 'URL Protocol', '/d', '')
	const line = [...command, '%1'].map((word) => `"${word}"`).join(' ')
	await add(`${REGISTRY_KEY}\\shell\\open\\command`, '/ve', '/d', line)
}

/** Removes the entry that a development run has made. */
export async function unregisterScheme(): Promise<void> {
	if (!forDevelopment()) return
	if (process.platform === 'linux') await Promise.all([rm(entryFile, { force: true }), rm(launcher, { force: true })])
	if (process.platform === 'win32') await runProgram('reg', ['delete', REGISTRY_KEY, '/f'])
}
