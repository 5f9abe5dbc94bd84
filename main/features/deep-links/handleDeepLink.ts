import { errorText, tasksInTurn } from '#shared'
import { isDeepLink } from '../../core/isDeepLink'
import { focusOrCreateMainWindow } from '../../core/windowManager'
import { firstCanvasOpened } from '../canvas/firstCanvas'
import { installPluginFromUrl } from '../plugins/install/installFromUrl'
import { saveAttribution } from './attribution'
import { confirmDeepLinkInstall, confirmDownload, showFailure } from './boxes'
import { openTemplate } from './openTemplate'
import {
	type DeepLinkTarget,
	isAuthDeepLink,
	parseAttributionDeepLink,
	parseInstallDeepLink,
	parseTemplateDeepLink,
} from './parseDeepLink'

/** Nobody answers two questions at once. */
const inTurn = tasksInTurn(1)

/** Follows the link on a command line, if there is one. */
export async function followDeepLinkIn(args: string[]): Promise<void> {
	const link = args.find(isDeepLink)
	if (link !== undefined) await handleDeepLink(link)
}

/** Says whether the link did what it is for. */
export async function handleDeepLink(link: string): Promise<boolean> {
	if (isAuthDeepLink(link)) {
		focusOrCreateMainWindow()
		return true
	}
	const attribution = parseAttributionDeepLink(link)
	if (attribution) {
		await saveAttribution(attribution).catch(() => {})
		focusOrCreateMainWindow()
		return true
	}
	const template = parseTemplateDeepLink(link)
	if (template) {
		// On a new computer the link comes before the first canvas.
		await firstCanvasOpened
		return await inTurn(() => contained('template open', () => openTemplate(template)))
	}
	const plugin = parseInstallDeepLink(link)
	if (plugin) return await inTurn(() => contained('install', () => install(plugin)))
	console.warn('[deep-link] rejected unrecognized URL:', link.slice(0, 80))
	return false
}

async function install(target: DeepLinkTarget): Promise<void> {
	const { url, sourceHost, sha256 } = target
	focusOrCreateMainWindow()
	if (!(await confirmDownload(target, 'plugin'))) return
	await installPluginFromUrl(url, {
		verifySha256: sha256,
		allowUpgrade: true,
		confirm: (manifest) => confirmDeepLinkInstall(manifest, sourceHost),
	})
}

const FAILURES = {
	install: ['Installation failed', 'Deep link installation was not successful'],
	'template open': ['Template open failed', 'Deep link template could not be opened'],
} as const

async function contained(what: keyof typeof FAILURES, follow: () => Promise<void>): Promise<boolean> {
	try {
		await follow()
		return true
	} catch (error) {
		console.error(`[deep-link] ${what} failed:`, errorText(error))
		const [title, message] = FAILURES[what]
		await showFailure(title, message, errorText(error))
		return false
	}
}
