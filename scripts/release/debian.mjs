import { execFileSync, spawnSync } from 'node:child_process'
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import { installWithApt, root } from '../setup.mjs'
import { openToAll } from './appFolder.mjs'

const APP = 'usr/lib/vellora'
const ICONS = 'usr/share/icons/hicolor'

const MENU_ENTRY = `[Desktop Entry]
Type=Application
Name=Vellora
Comment=Make media with generative AI on an infinite canvas
Comment[zh_CN]=在无限画布上用 AI 创作图片、视频、音频和文字
Exec=vellora %u
Icon=vellora
Categories=Graphics;AudioVideo;
StartupWMClass=Vellora
MimeType=x-scheme-handler/vellora;
`

const NEEDS = ['ffmpeg', 'xdg-utils', 'desktop-file-utils', 'zenity | kdialog']
const RECOMMENDS = [
	'chromium | google-chrome-stable | microsoft-edge-stable',
	'gnome-keyring | kwalletmanager',
	'fonts-noto-cjk',
	'fonts-noto-color-emoji',
]

/** Makes a package for Debian and Ubuntu. It has no install scripts, so nothing is left when it is removed. */
export async function makeDebianPackage({ version, folder, makeApp, isQuick }) {
	const stage = mkdtempSync(join(tmpdir(), 'vellora-deb-'))
	try {
		const place = (path) => {
			mkdirSync(dirname(join(stage, path)), { recursive: true })
			return join(stage, path)
		}
		makeApp(place(APP))
		symlinkSync('../lib/vellora/vellora', place('usr/bin/vellora'))
		writeFileSync(place('usr/share/applications/vellora.desktop'), MENU_ENTRY)
		const icon = join(root, 'renderer/public/favicon.svg')
		cpSync(icon, place(`${ICONS}/scalable/apps/vellora.svg`))
		await sharp(icon, { density: 600 })
			.resize(256)
			.toFile(place(`${ICONS}/256x256/apps/vellora.png`))
		writeFileSync(place('usr/share/doc/vellora/copyright'), 'The licenses lie in /usr/lib/vellora/licenses.\n')

		// Must exist before `findLibraries` runs, because `dpkg-shlibdeps` looks for the folder `DEBIAN`.
		const control = place('DEBIAN/control')
		const architecture = execFileSync('dpkg', ['--print-architecture'], { encoding: 'utf8' }).trim()
		const fields = {
			Package: 'vellora',
			// With a `~`, Debian takes a beta for older than the release.
			Version: version.replace('-', '~'),
			Architecture: architecture,
			Maintainer: 'The makers of Vellora <vellora@localhost>',
			Section: 'graphics',
			Priority: 'optional',
			'Installed-Size': Number.parseInt(execFileSync('du', ['-sk', stage], { encoding: 'utf8' }), 10),
			Depends: [findLibraries(stage), ...NEEDS].join(', '),
			Recommends: RECOMMENDS.join(', '),
			Description: 'Infinite canvas for making media with generative AI',
		}
		const lines = Object.entries(fields).map(([name, value]) => `${name}: ${value}\n`)
		writeFileSync(control, lines.join(''))
		openToAll(stage)

		const file = join(folder, `vellora_${version}_${architecture}.deb`)
		const packing = isQuick ? ['-Zgzip', '-z1'] : ['-Zxz']
		execFileSync('dpkg-deb', ['--root-owner-group', ...packing, '--build', stage, file], { stdio: 'pipe' })
		return file
	} finally {
		rmSync(stage, { recursive: true })
	}
}

/** The Debian packages with the libraries that the app's native files need, each with the lowest version that works. */
function findLibraries(stage) {
	if (spawnSync('dpkg-shlibdeps', ['--version']).error) installWithApt(['dpkg-dev'])
	// `dpkg-shlibdeps` only runs in a folder that looks like the sources of a package.
	const cwd = mkdtempSync(join(tmpdir(), 'vellora-libraries-'))
	try {
		mkdirSync(join(cwd, 'debian'))
		writeFileSync(join(cwd, 'debian/control'), 'Source: vellora\n\nPackage: vellora\nArchitecture: any\n')
		const app = join(stage, APP)
		const native = readdirSync(app, { recursive: true }).filter((path) => /(^node|\.node|\.so[.\d]*)$/.test(path))
		const programs = native.map((path) => `-e${join(app, path)}`)
		const args = ['-O', '--warnings=0', '--ignore-missing-info', ...programs]
		const found = execFileSync('dpkg-shlibdeps', args, { cwd, encoding: 'utf8' })
		return found.trim().replace(/^shlibs:Depends=/, '')
	} finally {
		rmSync(cwd, { recursive: true })
	}
}
