import { dialogs } from '../../core/desktop'
import { type Say, wording } from '../../core/wording'
import { ask, installTitle, oneShortLine, type Question } from '../plugins/install/confirmInstall'
import type { DeepLinkTarget } from './parseDeepLink'

/** Thrown when a newer link has closed the dialog before the user has answered. */
export class Overtaken extends Error {}

/** Closes the latest dialog. */
let closing = new AbortController()

/** Closes the dialog of an earlier link, which may be hidden behind the window. */
export const closeStandingBox = (): void => closing.abort(new Overtaken())

/** Shows a dialog for a link. Throws `Overtaken` if a newer link has closed the dialog. */
export async function inBox<Answer>(show: (signal: AbortSignal) => Promise<Answer>): Promise<Answer> {
	closing = new AbortController()
	const { signal } = closing
	return await show(signal).finally(() => signal.throwIfAborted())
}

const askInBox = (question: Question): Promise<boolean> => inBox((signal) => ask({ ...question, signal }))

const templateTitle = (say: Say) => say('通过网页链接打开工作流模板', 'Open workflow template via deep link')

/** Asks the user before anything is downloaded, because a link may come from any page and lead anywhere. */
export async function confirmDownload(target: DeepLinkTarget, what: 'plugin' | 'template'): Promise<boolean> {
	const say = await wording()
	const host = oneShortLine(target.sourceHost)
	return await askInBox({
		title: what === 'plugin' ? installTitle(say) : templateTitle(say),
		message: say(
			`一个网页链接提供了${what === 'plugin' ? '插件' : '模板'}。要从 ${host} 下载并查看吗？`,
			`A web link offers a ${what}. Download it from ${host} and look at it?`,
		),
		details: [oneShortLine(target.url), say('使用之前会再次询问。', 'You are asked again before it is used.')],
		accept: say('下载', 'Download'),
	})
}

export async function confirmTemplateInsert(
	name: string,
	{ nodes, edges }: { nodes: number; edges: number },
	sourceHost: string,
): Promise<boolean> {
	const say = await wording()
	return await askInBox({
		title: templateTitle(say),
		message: say(
			`将模板「${oneShortLine(name)}」（${nodes} 个节点，${edges} 条连线）插入画布？`,
			`Insert template "${oneShortLine(name)}" (${nodes} nodes, ${edges} edges) into the canvas?`,
		),
		details: [
			say('来源：', 'Source: ') + oneShortLine(sourceHost),
			'',
			say(
				'⚠️ 模板请求来自网页链接。节点会放到当前画布上，运行任何会产生费用的节点之前请先检查。',
				'⚠️ Template request from a web deep link. Nodes are placed on your current canvas — review them before running anything that spends money.',
			),
		],
		accept: say('打开', 'Open'),
	})
}

export async function showFailure(title: string, message: string, reason: string): Promise<void> {
	try {
		await inBox((signal) => dialogs(signal).error({ title, message: `${message}\n\n${reason}` }))
	} catch {
		// If no dialog can be shown, the failure is still in the log.
	}
}
