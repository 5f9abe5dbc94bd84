import { errorText, fewAtOnce } from '#shared'
import { isDeepLink } from '../../core/isDeepLink'
import { focusOrCreateMainWindow } from '../../core/windowManager'
import { type Say, wording } from '../../core/wording'
import { firstCanvasOpened } from '../canvas/firstCanvas'
import { confirmInstall } from '../plugins/install/confirmInstall'
import { installPluginFromUrl } from '../plugins/install/installFromUrl'
import { saveAttribution } from './attribution'
import { closeStandingBox, confirmDownload, inBox, Overtaken, showFailure } from './boxes'
import { openTemplate } from './openTemplate'
import {
	type DeepLinkTarget,
	isAuthDeepLink,
	parseAttributionDeepLink,
	parseInstallDeepLink,
	parseTemplateDeepLink,
} from './parseDeepLink'

/** Links are followed one after another, because the user can't answer two questions at once. */
const inTurn = fewAtOnce(1)

/** Follows the link on a command line, if there is one. */
export async function followDeepLinkIn(args: string[]): Promise<void> {
	const link = args.find(isDeepLink)
	if (link !== undefined) await handleDeepLink(link)
}

/** Follows a `vellora://` link. Returns `false` if the link is invalid, has failed, or was overtaken by a newer one. */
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
		// At the app's first start, the link may come before there is a canvas.
		await firstCanvasOpened
		return await follow('template open', () => openTemplate(template))
	}
	const plugin = parseInstallDeepLink(link)
	if (plugin) return await follow('install', () => install(plugin))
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
		confirm: (manifest) => inBox((signal) => confirmInstall(manifest, { host: sourceHost, isWebLink: true, signal })),
	})
}

const FAILURES = {
	install: (say: Say) => [
		say('安装失败', 'Installation failed'),
		say('未能通过链接安装插件', 'Deep link installation was not successful'),
	],
	'template open': (say: Say) => [
		say('模板打开失败', 'Template open failed'),
		say('未能打开链接中的模板', 'Deep link template could not be opened'),
	],
}

function follow(what: keyof typeof FAILURES, task: () => Promise<void>): Promise<boolean> {
	closeStandingBox()
	return inTurn(() => contained(what, task))
}

async function contained(what: keyof typeof FAILURES, task: () => Promise<void>): Promise<boolean> {
	try {
		await task()
		return true
	} catch (error) {
		if (error instanceof Overtaken) return false
		console.error(`[deep-link] ${what} failed:`, errorText(error))
		const [title, message] = FAILURES[what](await wording())
		await showFailure(title!, message!, errorText(error))
		return false
	}
}
