/*
 * Checks and runs a publishing node. `validate` collects what stands in the way, while `execute`
 * settles accounts, earlier outcomes and the user's consent before `startPublishRun` posts and
 * waits for the end. Reasons against posting found on the way are thrown as `Failure` and end up
 * in the node's `lastRun`. Since the questions to the user can take long, the media are read once
 * before them and compared with a second reading after them.
 */
import {
	errorText,
	Failure,
	type PublishAccount,
	type PublishData,
	type PublishKind,
	publishPersonOf,
	reason,
	reasonText,
} from '#shared'
import { nodeById } from '../../canvas/store'
import type { NodeExecutor, NodeRunResult } from '../../contributions/nodeTypeDef'
import { readStoredLocale, translateStored } from '../../core/locale'
import { accountAtPlatform } from '../../core/publishing/accountName'
import { loadPublishLists, usePublishLists } from '../../core/publishing/publishLists'
import { confirm } from '../../ui'
import { loadPublishAdapters } from './loadPublishAdapters'
import {
	coverUrl,
	isPublishing,
	isSamePost,
	type PostMedia,
	type PublishSettings,
	postedUrls,
	publishSettings,
	recallPosts,
} from './publishData'
import { startPublishRun } from './publishRuns'
import { adapterKeyOf, canTake, chosenAccounts, personsWith, sortByOutcome, withoutRepeats } from './publishTargets'
import { readPost, refuseUnfinishedPost, whySeveralFilms } from './readPost'
import { recordedPosts } from './recordedPosts'

/** What keeps a node from being posted. */
export function checkPublishNode(nodeId: string): string[] {
	// Reasons are gathered, not thrown one at a time, so the user sees them together. Tags count
	// as a choice of accounts here, even if no account has them; `findTargets` finds that out
	// later.
	const { settings, media } = readPost(nodeId)
	const isEmpty = media.films.length + media.images.length === 0
	return [
		...(settings.publishAccounts.length + settings.targetTags.length === 0 ? [reasonText('noPublishAccount')] : []),
		...(media.films.length > 1 ? [whySeveralFilms(media.films)] : []),
		...whyNotReady(nodeId),
		...(isEmpty ? [reasonText('noPublishMedia')] : []),
	]
}

/**
 * Turns the refusal that `refuseUnfinishedPost` throws into a list entry for `checkPublishNode`.
 */
function whyNotReady(nodeId: string): string[] {
	try {
		refuseUnfinishedPost(nodeId)
		return []
	} catch (refusal) {
		return [errorText(refusal)]
	}
}

export const publishRuntime: NodeExecutor = {
	validate({ nodeId }) {
		const errors = checkPublishNode(nodeId)
		return { valid: errors.length === 0, errors }
	},
	async execute({ nodeId }) {
		const run = publishSettings(nodeById(nodeId) ?? {}).lastRun
		// A second start during a run must leave `lastRun` alone, because its job id ties the
		// coming outcome to the node.
		if (isPublishing(run)) return {}
		try {
			if (!(await publish(nodeId))) return {}
		} catch (error) {
			// `run` is kept, so the node still knows which accounts have the post.
			const lastRun = { ...run, finishedAt: Date.now(), error: errorText(error) }
			return { ...failed(lastRun.error), outputs: { lastRun } }
		}
		// `startPublishRun` also resolves when the run has failed, so the error has to be read
		// from the node again. Accounts that failed without an error for the whole run still count
		// as success here.
		const error = publishSettings(nodeById(nodeId) ?? {}).lastRun?.error
		return error ? failed(error) : { status: 'success' }
	},
}

const failed = (message: string): NodeRunResult => ({ status: 'failed', error: { code: 'PUBLISH_FAILED', message } })

/**
 * Posts to the chosen accounts that don't have the post yet. If no such account is left, the user is asked whether to
 * post again. Resolves to `false` if the user decides against posting.
 */
async function publish(nodeId: string): Promise<boolean> {
	const { settings, media } = readPost(nodeId)
	if (!usePublishLists.getState().isKnown) await loadPublishLists()
	// The accounts aren't loaded again here. Otherwise one that was just added in the settings might get the post before
	// the form has shown it.
	const { accounts } = usePublishLists.getState()
	// Comes before the questions, so the user isn't asked about a post that no account can take.
	const targets = findTargets(settings, media.kind)
	const post = { media: postedUrls(media), cover: coverUrl(media) }
	const { results, earlier } = recallPosts(post.media, settings.lastRun)

	if (!(await confirmEarlyPost(settings.scheduledAt))) return false
	// The node's own results replace those of the records, which may lack the owners of removed accounts.
	const known = { ...(await recordedPosts(post.media)), ...results }
	const { posted, unknown, left } = sortByOutcome(targets, known, accounts)
	// Accounts with an unclear outcome go first. If `a` has the post, `b` may have it and none is
	// left, the question names only `b`, and only `b` gets the post.
	const again = unknown.length > 0 ? unknown : posted
	if (left.length === 0 && !(await confirmSecondPost(again, again === unknown))) return false
	const due = left.length > 0 ? left : again

	const adapters = await loadPublishAdapters()
	const keys = new Set(due.map((account) => adapterKeyOf(account, media.kind)))
	// Only the adapters that the due accounts need go along with the request. The run is refused
	// only if none of them is there.
	const used = Object.fromEntries(Object.entries(adapters).filter(([key]) => keys.has(key)))
	if (Object.keys(used).length === 0) throw new Failure(reason('noPublishPlugin'))

	// The film may have been replaced while the user answered the questions above.
	refuseUnfinishedPost(nodeId)
	if (!isSamePost(post, readPost(nodeId).media)) throw new Failure(reason('publishChanged'))
	const isIn = (list: readonly PublishAccount[], id: string) => list.some((account) => account.id === id)
	// Due accounts lose their old outcome, as the run brings a new one, though `earlier` still
	// holds what the node knew. Outcomes known only from the records stay just for targets. If `c`
	// is due, `a` is a target and `x` is neither, a recorded outcome of `a` is kept and one of `x`
	// is dropped.
	const kept = Object.entries(known).filter(([id]) => !isIn(due, id) && (id in results || isIn(targets, id)))
	// Same order as `due`, because the request and the stored `targets` pair them by index.
	const persons = due.map(({ profile }) => publishPersonOf(profile))
	await startPublishRun(
		nodeId,
		{
			targets: due.map((account, index) => ({
				accountId: account.id,
				adapterKey: adapterKeyOf(account, media.kind),
				person: persons[index],
			})),
			data: buildPost(settings, media),
			adapters: used,
			postedTo: personsWith(known, accounts).filter((person) => !persons.includes(person)),
		},
		{
			...post,
			results: Object.fromEntries(kept),
			earlier,
			targets: Object.fromEntries(due.map(({ id }, index) => [id, persons[index] ?? ''])),
		},
	)
	return true
}

/**
 * Returns at least one account or throws. The reason tells apart picked accounts that are gone,
 * tags that no account has, and accounts that can't take this kind of post.
 */
function findTargets(settings: PublishSettings, kind: PublishKind): PublishAccount[] {
	const { accounts, adapters } = usePublishLists.getState()
	const chosen = chosenAccounts(settings, accounts)
	if (chosen.length === 0) {
		if (settings.publishAccounts.length > 0) throw new Failure(reason('publishAccountsGone'))
		throw new Failure(reason('noAccountTagged', { tags: settings.targetTags.join(', ') }))
	}
	// Filtering comes first, so an account that can't take the post never stands in for another of
	// the same person.
	const targets = withoutRepeats(chosen.filter((account) => canTake(account, kind, adapters)))
	if (targets.length > 0) return targets
	const platforms = [...new Set(chosen.map(({ platform }) => platform))].join(', ')
	throw new Failure(reason(kind === 'video' ? 'noAccountTakesFilms' : 'noAccountTakesPictures', { platforms }))
}

/**
 * A film makes it a video post, in which only the first picture is used, as the cover. One film
 * and three pictures thus send the film and one picture. Without a film all pictures go out.
 */
function buildPost({ title, content, tags, autoCover }: PublishSettings, { films, images }: PostMedia): PublishData {
	const texts = { title, content, tags }
	const [film] = films
	if (!film) return { kind: 'dynamic', ...texts, images }
	// The film's own title is its node's or file's name, so it is left out; the post's title comes
	// from the settings.
	const { title: _, ...video } = film
	const [cover] = images
	return {
		kind: 'video',
		...texts,
		video,
		...(cover && { cover }),
		...(autoCover !== undefined && { autoCover }),
	}
}

/** Asks the user before a post with a later date goes out, because posts always go out at once. */
async function confirmEarlyPost(scheduledAt: number): Promise<boolean> {
	// An unset date is 0 and so never asks.
	if (scheduledAt <= Date.now()) return true
	const time = new Date(scheduledAt).toLocaleString(readStoredLocale(), { dateStyle: 'medium', timeStyle: 'short' })
	return await confirm({
		title: translateStored('node.publish.early.title'),
		message: translateStored('node.publish.early.message', { time }),
		confirmLabel: translateStored('node.publish.run'),
		danger: true,
	})
}

function confirmSecondPost(targets: readonly PublishAccount[], isUnknown: boolean): Promise<boolean> {
	const accounts = targets.map((account) => accountAtPlatform(account)).join(translateStored('node.publish.and'))
	return confirm({
		title: translateStored('node.publish.again.title', { accounts }),
		message: translateStored(isUnknown ? 'node.publish.again.unknown' : 'node.publish.again.posted'),
		confirmLabel: translateStored('node.publish.again.confirm'),
		danger: true,
	})
}
