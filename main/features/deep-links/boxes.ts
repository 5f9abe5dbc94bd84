import type { PluginManifest } from '#shared'
import { dialogs } from '../../core/desktop'
import { getPluginManifest } from '../plugins/manifest'
import type { DeepLinkTarget } from './parseDeepLink'

const MAX_QUOTE = 80
const MAX_PERMISSIONS = 12

/** What a stranger has written, as one short line: it must not look like the app's own words. */
export function quote(text: string): string {
	const line = text.replace(/[\p{C}\s]+/gu, ' ').trim()
	return line.length > MAX_QUOTE ? `${line.slice(0, MAX_QUOTE - 1)}…` : line
}

interface Question {
	title: string
	message: string
	details: string[]
	/** The button that agrees. */
	accept: string
}

const ask = async ({ title, message, details, accept }: Question): Promise<boolean> =>
	// Closing the box answers the first button.
	(await dialogs().question({ title, message: [message, '', ...details].join('\n'), buttons: ['Cancel', accept] })) ===
	1

const INSTALL_TITLE = 'Install plugin via deep link'
const TEMPLATE_TITLE = 'Open workflow template via deep link'

/** Before anything is fetched: a link may come from any page, and lead anywhere. */
export const confirmDownload = ({ url, sourceHost }: DeepLinkTarget, what: 'plugin' | 'template'): Promise<boolean> =>
	ask({
		title: what === 'plugin' ? INSTALL_TITLE : TEMPLATE_TITLE,
		message: `A web link offers a ${what}. Download it from ${quote(sourceHost)} and look at it?`,
		details: [quote(url), 'You are asked again before it is used.'],
		accept: 'Download',
	})

export async function confirmDeepLinkInstall(manifest: PluginManifest, sourceHost: string): Promise<boolean> {
	const { id, name, version, trust, permissions = [] } = manifest
	const isTrusted = trust === 'trusted'
	const former = await getPluginManifest(id)
	const listed = permissions.slice(0, MAX_PERMISSIONS).map((permission) => `  • ${quote(permission)}`)
	const more = permissions.length - listed.length
	return await ask({
		title: INSTALL_TITLE,
		message: `Confirm installation of "${quote(name)}" v${quote(version)}?`,
		details: [
			`Source: ${quote(sourceHost)}`,
			`Trust mode: ${isTrusted ? 'trusted — full trust (main-process full access)' : 'safe — safe mode'}`,
			'',
			'Permissions:',
			...(listed.length > 0 ? listed : ['  (no specific permissions declared)']),
			...(more > 0 ? [`  … and ${more} more`] : []),
			'',
			...(former
				? [
						`It replaces the installed "${quote(former.name)}" v${quote(former.version)} and takes over its data and keys.`,
					]
				: []),
			'Whatever it declares, a plugin can do everything that Vellora can.',
			'⚠️ Installation request from a web deep link. Please confirm you trust this source before continuing.',
		],
		accept: 'Install',
	})
}

export const confirmTemplateInsert = (
	name: string,
	{ nodes, edges }: { nodes: number; edges: number },
	sourceHost: string,
): Promise<boolean> =>
	ask({
		title: TEMPLATE_TITLE,
		message: `Insert template "${quote(name)}" (${nodes} nodes, ${edges} edges) into the canvas?`,
		details: [
			`Source: ${quote(sourceHost)}`,
			'',
			'⚠️ Template request from a web deep link. Nodes are placed on your current canvas — review them before running anything that spends money.',
		],
		accept: 'Open',
	})

export async function showFailure(title: string, message: string, reason: string): Promise<void> {
	try {
		await dialogs().error({ title, message: `${message}\n\n${reason}` })
	} catch {
		// No dialog can be shown here; the log has it.
	}
}
