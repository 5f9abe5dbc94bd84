import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

/**
 * macOS sends `vellora://` links to app bundles as an event, which Node.js can't receive. This script passes them on.
 */
const MAC_START = `on startVellora(argument)
	set program to POSIX path of (path to me) & "Contents/Resources/app/vellora"
	do shell script quoted form of program & argument & " > /dev/null 2>&1 &"
end startVellora
on run
	startVellora("")
end run
on open location link
	startVellora(" " & quoted form of link)
end open location`

const MAC_LINKS = '[{ "CFBundleURLName": "Vellora", "CFBundleURLSchemes": ["vellora"] }]'

export const makeMacArchive = ({ version, folder, makeApp }) =>
	inStage((stage) => {
		const bundle = join(stage, 'Vellora.app')
		execFileSync('osacompile', ['-o', bundle, '-e', MAC_START])
		makeApp(join(bundle, 'Contents/Resources/app'))
		const facts = join(bundle, 'Contents/Info.plist')
		execFileSync('plutil', ['-insert', 'CFBundleURLTypes', '-json', MAC_LINKS, facts])
		// The changes above have made the bundle's signature invalid.
		execFileSync('codesign', ['--force', '--deep', '--sign', '-', bundle])
		const file = join(folder, `vellora-${version}-mac-${process.arch}.zip`)
		execFileSync('ditto', ['-c', '-k', '--keepParent', bundle, file])
		return file
	})

const WINDOWS_START = '@start "" "%~dp0app\\node.exe" "%~dp0app\\dist\\launcher\\launcher.js" %*\r\n'

export const makeWindowsArchive = ({ version, folder, makeApp }) =>
	inStage((stage) => {
		makeApp(join(stage, 'Vellora/app'))
		writeFileSync(join(stage, 'Vellora/Vellora.cmd'), WINDOWS_START)
		const file = join(folder, `vellora-${version}-windows-${process.arch}.zip`)
		// Only the `tar` of Windows writes zip files. Another `tar` may come first in the PATH.
		const tar = join(process.env.SystemRoot, 'System32/tar.exe')
		execFileSync(tar, ['-a', '-cf', file, '-C', stage, 'Vellora'])
		return file
	})

function inStage(make) {
	const stage = mkdtempSync(join(tmpdir(), 'vellora-archive-'))
	try {
		return make(stage)
	} finally {
		rmSync(stage, { recursive: true })
	}
}
