import type { PluginManifest } from '#shared'
import { dialogs } from '../../../core/desktop'
import { type Say, wording } from '../../../core/wording'
import { getPluginManifest } from '../manifest'

const MAX_QUOTE = 80
const MAX_PERMISSIONS = 12

/** Turns text from an untrusted source into one short line, because further lines could look like the dialog's own. */
export function oneShortLine(text: string): string {
	const line = text.replace(/[\p{C}\s]+/gu, ' ').trim()
	return line.length > MAX_QUOTE ? `${line.slice(0, MAX_QUOTE - 1)}…` : line
}

export interface Question {
	title: string
	message: string
	details: string[]
	/** The button that agrees. */
	accept: string
	/** Closes the dialog. The result of `ask` is then not the user's answer. */
	signal?: AbortSignal
}

export async function ask({ title, message, details, accept, signal }: Question): Promise<boolean> {
	const say = await wording()
	const buttons: [string, string] = [say('取消', 'Cancel'), accept]
	// If the user closes the dialog, that counts as the first button.
	return (await dialogs(signal).question({ title, message: [message, '', ...details].join('\n'), buttons })) === 1
}

export const installTitle = (say: Say) => say('通过网页链接安装插件', 'Install plugin via deep link')

interface Source {
	host: string
	/** The installation was started by a link on a web page, not by the user in the app. */
	isWebLink?: boolean
	signal?: AbortSignal
}

/** Shows the user which trust and permissions the plugin's manifest names, and asks whether to install the plugin. */
export async function confirmInstall(manifest: PluginManifest, { host, isWebLink, signal }: Source): Promise<boolean> {
	const { id, trust, permissions = [] } = manifest
	const say = await wording()
	const called = ({ name, version }: PluginManifest) =>
		`${say(`「${oneShortLine(name)}」`, `"${oneShortLine(name)}" `)}v${oneShortLine(version)}`
	const former = await getPluginManifest(id)
	const listed = permissions.slice(0, MAX_PERMISSIONS).map((permission) => `  • ${oneShortLine(permission)}`)
	const more = permissions.length - listed.length
	const mode =
		trust === 'trusted'
			? say('trusted，完全信任（可使用主进程的全部能力）', 'trusted — full trust (main-process full access)')
			: say('safe，安全模式', 'safe — safe mode')
	return await ask({
		title: isWebLink ? installTitle(say) : say('安装插件', 'Install plugin'),
		message: say(`确认安装${called(manifest)}？`, `Confirm installation of ${called(manifest)}?`),
		details: [
			say('来源：', 'Source: ') + oneShortLine(host),
			say('信任模式：', 'Trust mode: ') + mode,
			'',
			say('权限：', 'Permissions:'),
			...(listed.length > 0 ? listed : [say('  （未声明具体权限）', '  (no specific permissions declared)')]),
			...(more > 0 ? [say(`  … 另有 ${more} 项`, `  … and ${more} more`)] : []),
			'',
			...(former
				? [
						say(
							`它会替换已安装的${called(former)}，并接管其数据和密钥。`,
							`It replaces the installed ${called(former)} and takes over its data and keys.`,
						),
					]
				: []),
			say(
				'无论声明了什么，插件都能做 Vellora 能做的一切。',
				'Whatever it declares, a plugin can do everything that Vellora can.',
			),
			...(isWebLink
				? [
						say(
							'⚠️ 安装请求来自网页链接。请确认您信任该来源，再继续。',
							'⚠️ Installation request from a web deep link. Please confirm you trust this source before continuing.',
						),
					]
				: []),
		],
		accept: say('安装', 'Install'),
		signal,
	})
}
