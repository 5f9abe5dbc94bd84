/*
 * Lets the user choose who gets a post, by platform, by tag or account by account. Each choice is
 * written straight into the node's data with `changeNodeData`, and the next render reads it back
 * through `publishSettings`, so the components hold no state of their own. The accounts, tags and
 * adapters come from the shared publish lists. `shownAccounts` decides which chips appear, while
 * `chosenAccounts` decides whom the notes below them are about.
 */
import { ChevronDown, X } from 'lucide-react'
import { type CanvasNode, cn, PUBLISH_PLATFORMS, type PublishAccount, type PublishKind } from '#shared'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import { accountAtPlatform, accountName } from '../../core/publishing/accountName'
import { PlatformBadge } from '../../core/publishing/PlatformBadge'
import { usePublishLists } from '../../core/publishing/publishLists'
import { openSettings } from '../../frame/windows/openSettings'
import { Chip, LinkButton } from '../../ui'
import { AccountChip } from './AccountChip'
import { publishSettings, shortId } from './publishData'
import { canTake, chosenAccounts, shownAccounts } from './publishTargets'
import { Section } from './Section'

/**
 * Returns a new list, so the stored one isn't changed. An item that is there is removed, a new one
 * goes to the end: toggling `b` in `[a, b]` gives `[a]`, and toggling it again gives `[a, b]`.
 */
const toggled = <Item,>(items: readonly Item[], item: Item): Item[] =>
	items.includes(item) ? items.filter((other) => other !== item) : [...items, item]

/** Narrows the accounts that are shown. */
export function PlatformChoice({ node }: { node: CanvasNode }) {
	const { t } = useLocale()
	const adapters = usePublishLists((lists) => lists.adapters)
	const { platforms } = publishSettings(node)
	// Only platforms with at least one adapter are offered, in the order of `PUBLISH_PLATFORMS`.
	// Adapter keys look like `douyin:video`; the colon in the test keeps a platform from matching
	// another whose name merely starts the same.
	const offered = PUBLISH_PLATFORMS.filter((platform) => adapters.some(({ key }) => key.startsWith(`${platform}:`)))
	const choose = (chosen: typeof platforms) => changeNodeData(node.id, { platforms: chosen })
	return (
		<Section
			title={t('node.publish.platforms')}
			action={
				<LinkButton onClick={() => choose(platforms.length > 0 ? [] : offered)}>
					{t(platforms.length > 0 ? 'node.publish.platformsClear' : 'node.publish.platformsAll')}
				</LinkButton>
			}
		>
			<div className="flex flex-wrap gap-1.5">
				{offered.map((platform) => (
					<Chip
						key={platform}
						pressed={platforms.includes(platform)}
						onClick={() => choose(toggled(platforms, platform))}
						className="gap-1.5 pl-1"
					>
						<PlatformBadge platform={platform} />
						{t(`node.publish.platform.${platform}`)}
					</Chip>
				))}
			</div>
		</Section>
	)
}

interface AccountChoiceProps {
	/**
	 * Also decides which of the chosen accounts the notes call skipped.
	 */
	node: CanvasNode
	/** `undefined` while there is nothing to post. */
	kind: PublishKind | undefined
	signIn(account: PublishAccount): void
}

/** Who gets the post: accounts picked one by one, or all with a tag. */
export function AccountChoice({ node, kind, signIn }: AccountChoiceProps) {
	const { t } = useLocale()
	const accounts = usePublishLists((lists) => lists.accounts)
	const settings = publishSettings(node)
	const { publishAccounts, targetTags, isAccountsOpen } = settings
	const shown = shownAccounts(settings, accounts)
	// Accounts picked by hand win over tags in the summary. Tags are mentioned only if they leave
	// something to show; otherwise the summary is empty.
	const summary =
		publishAccounts.length > 0
			? t('node.publish.accountsPicked', { count: publishAccounts.length })
			: targetTags.length > 0 && shown.length > 0
				? t('node.publish.accountsMatched', { count: shown.length, tags: targetTags.join('、') })
				: ''
	// The notes stand outside the part that folds, so a warning about skipped accounts stays
	// visible when the list is closed.
	return (
		<Section
			title={
				<button
					type="button"
					aria-expanded={isAccountsOpen}
					onClick={() => changeNodeData(node.id, { accountsOpen: !isAccountsOpen })}
					className="flex cursor-pointer items-center gap-1.5 rounded-sm"
				>
					{t('node.publish.accounts')}
					<ChevronDown
						aria-hidden
						className={cn('text-muted-foreground transition', !isAccountsOpen && '-rotate-90')}
					/>
					<span className="font-normal text-muted-foreground text-xs">{summary}</span>
				</button>
			}
			action={<LinkButton onClick={() => openSettings('account')}>{t('node.publish.openAccountCenter')}</LinkButton>}
		>
			{isAccountsOpen && <Choices node={node} shown={shown} signIn={signIn} />}
			<Notes chosen={chosenAccounts(settings, accounts)} kind={kind} />
		</Section>
	)
}

function Choices({ node, shown, signIn }: Pick<AccountChoiceProps, 'node' | 'signIn'> & { shown: PublishAccount[] }) {
	const { t } = useLocale()
	const { accounts, tags, isKnown } = usePublishLists()
	const { publishAccounts, targetTags } = publishSettings(node)
	// Picked ids that no longer belong to an account. Before the lists are known, every picked id
	// would look removed, so none is reported until then.
	const removed = isKnown ? publishAccounts.filter((id) => !accounts.some((account) => account.id === id)) : []
	const pick = (id: string) => changeNodeData(node.id, { publishAccounts: toggled(publishAccounts, id) })
	// Removed ids count here too. Without them, a node whose last account is gone would show only
	// the hint, and the user couldn't take the old id off.
	if (isKnown && accounts.length + removed.length === 0) return <Hint>{t('node.publish.noAccounts')}</Hint>
	return (
		<>
			{tags.length > 0 && (
				<div className="flex flex-wrap gap-1">
					{tags.map(({ name, color, onColor, description }) => (
						<Chip
							key={name}
							size="sm"
							pressed={targetTags.includes(name)}
							tooltip={description ?? name}
							style={targetTags.includes(name) ? { backgroundColor: color, color: onColor, borderColor: color } : {}}
							onClick={() => changeNodeData(node.id, { targetTags: toggled(targetTags, name) })}
						>
							{name}
						</Chip>
					))}
				</div>
			)}
			{publishAccounts.length + targetTags.length === 0 && <Hint>{t('node.publish.tagFilterHint')}</Hint>}
			{shown.length + removed.length === 0 && <Hint>{t('node.publish.noneShown')}</Hint>}
			<div className="flex flex-wrap gap-1.5 empty:hidden">
				{shown.map((account) => {
					const isPicked = publishAccounts.includes(account.id)
					// A picked account can be taken off whatever its status. One that isn't picked
					// must be signed in first, so pressing its chip starts the sign-in and leaves
					// the choice as it is.
					const canPick = isPicked || account.status === 'logged_in'
					return (
						<AccountChip
							key={account.id}
							account={account}
							tag={tags.find(({ name }) => name === account.tags[0])}
							isPicked={isPicked}
							showsPlatform={accounts.some((other) => isNamesake(other, account))}
							onClick={() => (canPick ? pick(account.id) : signIn(account))}
						/>
					)
				})}
				{removed.map((id) => (
					<Chip key={id} pressed tooltip={t('node.publish.removedAccount')} onClick={() => pick(id)} className="gap-1">
						{shortId(id)}
						<X aria-hidden className="size-3" />
					</Chip>
				))}
			</div>
		</>
	)
}

/** Whether two accounts on different platforms have the same name in their chips. */
const isNamesake = (one: PublishAccount, other: PublishAccount): boolean =>
	one.platform !== other.platform && seenName(one) === seenName(other)

/** The beginning of an account's name, because chips cut long names. */
const seenName = (account: PublishAccount): string => accountName(account).slice(0, 10)

const Hint = ({ children }: { children: string }) => <p className="text-muted-foreground text-xs">{children}</p>

/** Notes on the chosen accounts, for example that some can't take this kind of post. */
function Notes({ chosen, kind }: Pick<AccountChoiceProps, 'kind'> & { chosen: readonly PublishAccount[] }) {
	const { t, locale } = useLocale()
	const adapters = usePublishLists((lists) => lists.adapters)
	// Without a kind there is nothing that an account could fail to take, so no one is listed as
	// skipped.
	const skipped = kind ? chosen.filter((account) => !canTake(account, kind, adapters)) : []
	// This also holds while `kind` is undefined, so the note can appear before the post has any
	// media.
	const isDeclared = kind !== 'dynamic' && chosen.some(({ platform }) => platform === 'bilibili')
	return (
		<>
			{kind && skipped.length > 0 && (
				<p className="text-warning-ink text-xs">
					{t('node.publish.skipped', {
						accounts: skipped.map((account) => accountAtPlatform(account, locale)).join('、'),
						kind: t(`node.publish.kind.${kind}`),
					})}
				</p>
			)}
			{isDeclared && <Hint>{t('node.publish.bilibiliDeclares')}</Hint>}
		</>
	)
}
