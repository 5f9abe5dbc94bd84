import {
	errorText,
	Failure,
	type PublishAccount,
	type PublishData,
	type PublishKind,
	reason,
	reasonText,
} from '#shared'
import { nodeById, useCanvas } from '../../canvas/store'
import type { NodeExecutor, NodeRunResult } from '../../contributions/nodeTypeDef'
import { readStoredLocale, translateStored } from '../../core/locale'
import { accountAtPlatform } from '../../core/publishing/accountName'
import { loadPublishLists, usePublishLists } from '../../core/publishing/publishLists'
import { confirm } from '../../ui'
import { collectUpstreamAssets } from '../references/upstreamAssets'
import { loadPublishAdapters } from './loadPublishAdapters'
import {
	isPublishing,
	markOfMedia,
	type PostMedia,
	type PublishSettings,
	postMedia,
	publishSettings,
	recallPosts,
	upstreamMedia,
} from './publishData'
import { startPublishRun } from './publishRuns'
import { adapterKeyOf, canTake, chosenAccounts, findPosted, withoutRepeats } from './publishTargets'

/** What the node would post as things are: what its data says of the wires may be old. */
function readPost(nodeId: string): { settings: PublishSettings; media: PostMedia } {
	const settings = publishSettings(nodeById(nodeId) ?? {})
	return { settings, media: postMedia(upstreamMedia(collectUpstreamAssets(nodeId, useCanvas.getState())), settings) }
}

/** What a node lacks before anything can be posted. */
export function checkPublishNode(nodeId: string): string[] {
	const { settings, media } = readPost(nodeId)
	return [
		...(settings.publishAccounts.length + settings.targetTags.length === 0 ? [reasonText('noPublishAccount')] : []),
		...(!media.video && media.images.length === 0 ? [reasonText('noPublishMedia')] : []),
	]
}

export const publishRuntime: NodeExecutor = {
	validate({ nodeId }) {
		const errors = checkPublishNode(nodeId)
		return { valid: errors.length === 0, errors }
	},
	async execute({ nodeId }) {
		const run = publishSettings(nodeById(nodeId) ?? {}).lastRun
		if (isPublishing(run)) return {}
		try {
			if (!(await publish(nodeId))) return {}
		} catch (error) {
			// Who has the post already stays known.
			const lastRun = { ...run, finishedAt: Date.now(), error: errorText(error) }
			return { ...failed(lastRun.error), outputs: { lastRun } }
		}
		const error = publishSettings(nodeById(nodeId) ?? {}).lastRun?.error
		return error ? failed(error) : { status: 'success' }
	},
}

const failed = (message: string): NodeRunResult => ({ status: 'failed', error: { code: 'PUBLISH_FAILED', message } })

/** Posts to all who don't have it yet. Resolves when that has ended, or with false when somebody decided against it. */
async function publish(nodeId: string): Promise<boolean> {
	const { settings, media } = readPost(nodeId)
	if (!usePublishLists.getState().isKnown) await loadPublishLists()
	// What the form shows, and nobody whom the settings have added since.
	const { accounts } = usePublishLists.getState()
	const targets = findTargets(settings, media.kind)
	const mark = markOfMedia(media)
	const { results, earlier } = recallPosts(mark, settings.lastRun)

	if (!(await isDue(settings.scheduledAt))) return false
	const { posted, unknown, left } = findPosted(targets, results, accounts)
	const again = unknown.length > 0 ? unknown : posted
	if (left.length === 0 && !(await isWantedAgain(again, again === unknown))) return false
	const due = left.length > 0 ? left : again

	const adapters = await loadPublishAdapters()
	const keys = new Set(due.map((account) => adapterKeyOf(account, media.kind)))
	const used = Object.fromEntries(Object.entries(adapters).filter(([key]) => keys.has(key)))
	if (Object.keys(used).length === 0) throw new Failure(reason('noPublishPlugin'))

	const kept = Object.entries(results).filter(([id]) => !due.some((account) => account.id === id))
	await startPublishRun(
		nodeId,
		{
			targets: due.map((account) => ({ accountId: account.id, adapterKey: adapterKeyOf(account, media.kind) })),
			data: buildPost(settings, media),
			adapters: used,
		},
		{ media: mark, results: Object.fromEntries(kept), earlier },
	)
	return true
}

function findTargets(settings: PublishSettings, kind: PublishKind): PublishAccount[] {
	const { accounts, adapters } = usePublishLists.getState()
	const chosen = chosenAccounts(settings, accounts)
	if (chosen.length === 0) {
		if (settings.publishAccounts.length > 0) throw new Failure(reason('publishAccountsGone'))
		throw new Failure(reason('noAccountTagged', { tags: settings.targetTags.join(', ') }))
	}
	const targets = withoutRepeats(chosen.filter((account) => canTake(account, kind, adapters)))
	if (targets.length > 0) return targets
	const platforms = [...new Set(chosen.map(({ platform }) => platform))].join(', ')
	throw new Failure(reason(kind === 'video' ? 'noAccountTakesFilms' : 'noAccountTakesPictures', { platforms }))
}

function buildPost({ title, content, tags, autoCover }: PublishSettings, { video, images }: PostMedia): PublishData {
	const texts = { title, content, tags }
	if (!video) return { kind: 'dynamic', ...texts, images }
	const [cover] = images
	return {
		kind: 'video',
		...texts,
		video,
		...(cover && { cover }),
		...(autoCover !== undefined && { autoCover }),
	}
}

/** Posts go out at once, whatever time was noted for them. */
async function isDue(scheduledAt: number): Promise<boolean> {
	if (scheduledAt <= Date.now()) return true
	const time = new Date(scheduledAt).toLocaleString(readStoredLocale(), { dateStyle: 'medium', timeStyle: 'short' })
	return await confirm({
		title: translateStored('node.publish.early.title'),
		message: translateStored('node.publish.early.message', { time }),
		confirmLabel: translateStored('node.publish.run'),
		danger: true,
	})
}

function isWantedAgain(targets: readonly PublishAccount[], isUnknown: boolean): Promise<boolean> {
	const accounts = targets.map((account) => accountAtPlatform(account)).join(translateStored('node.publish.and'))
	return confirm({
		title: translateStored('node.publish.again.title', { accounts }),
		message: translateStored(isUnknown ? 'node.publish.again.unknown' : 'node.publish.again.posted'),
		confirmLabel: translateStored('node.publish.again.confirm'),
		danger: true,
	})
}
