/*
 * Renders a list of how a post fares per account, or nothing while there is no outcome to show.
 * Stored results of the node's last run are merged with the live progress of a run, and the
 * account being worked on gets a row of its own at the end. Finished rows take icon and colour
 * from `looksOf` and text from `Outcome`, which can also pass an account back to the caller for
 * signing in.
 */
import { CircleCheck, CircleX, TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { type CanvasNode, cn, type PublishAccount, type PublishOutcome } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { accountAtPlatform } from '../../core/publishing/accountName'
import { usePublishLists } from '../../core/publishing/publishLists'
import { LinkButton, Spinner } from '../../ui'
import { isPublishing, publishSettings, shortId } from './publishData'
import { usePublishProgress } from './publishRuns'

interface PublishResultsProps {
	node: CanvasNode
	signIn(account: PublishAccount): void
}

/** How the post went for each account, also while a run goes on. */
export function PublishResults({ node, signIn }: PublishResultsProps) {
	const { t, locale } = useLocale()
	const accounts = usePublishLists((lists) => lists.accounts)
	const progress = usePublishProgress(node.id)
	const { lastRun } = publishSettings(node)
	const current = isPublishing(lastRun) ? progress?.current : undefined
	// Live outcomes override stored ones, and the current account is taken out so that it isn't
	// listed twice. With stored `a` and `b`, live `b` and current `c`, the rows are `a`, the live
	// `b`, then `c` with its spinner.
	const { [current?.accountId ?? '']: _, ...ended } = { ...lastRun?.results, ...progress?.accounts }
	const find = (id: string) => accounts.find((account) => account.id === id)
	const nameOf = (id: string) => {
		const account = find(id)
		// Results outlive their accounts, so a removed one is shown by the start of its id.
		return account ? accountAtPlatform(account, locale) : shortId(id)
	}
	if (!current && Object.keys(ended).length === 0) return null
	return (
		<ul className="grid max-h-40 gap-1.5 overflow-y-auto text-xs">
			{Object.entries(ended).map(([id, outcome]) => (
				<Result key={id} {...looksOf(outcome)} name={nameOf(id)}>
					<Outcome outcome={outcome} account={find(id)} signIn={signIn} />
				</Result>
			))}
			{current && (
				<Result icon={<Spinner />} name={nameOf(current.accountId)} ink="text-muted-foreground">
					{t(
						current.signingIn
							? 'node.publish.signingIn'
							: current.asked
								? 'node.publish.asked'
								: 'node.publish.running',
					)}
				</Result>
			)}
		</ul>
	)
}

/**
 * `ok` is checked first. An `unknown` status gets a warning, not an error, because the account may
 * have the post.
 */
const looksOf = ({ ok, status }: PublishOutcome) => {
	if (ok) return { icon: <CircleCheck aria-hidden />, ink: 'text-success-ink' }
	if (status === 'unknown') return { icon: <TriangleAlert aria-hidden />, ink: 'text-warning-ink' }
	return { icon: <CircleX aria-hidden />, ink: 'text-destructive-ink' }
}

interface ResultProps {
	icon: ReactNode
	ink: string
	name: string
	children: ReactNode
}

const Result = ({ icon, ink, name, children }: ResultProps) => (
	<li className="flex items-start gap-1.5">
		<span className={cn('mt-px flex overflow-clip [&_svg]:size-3.5', ink)}>{icon}</span>
		<span className="max-w-40 shrink-0 truncate font-medium">{name}</span>
		<span className={cn('min-w-0 flex-1 select-text break-words', ink)}>{children}</span>
	</li>
)

interface OutcomeProps extends Pick<PublishResultsProps, 'signIn'> {
	outcome: PublishOutcome
	account: PublishAccount | undefined
}

/**
 * The link depends on the account's status now, not on the stored outcome, so it goes away once
 * the user has signed in. A removed account gets none.
 */
function Outcome({ outcome: { ok, error }, account, signIn }: OutcomeProps) {
	const { t, locale } = useLocale()
	if (ok) return t('node.publish.published')
	return (
		<>
			{error ? translateReason(error, locale) : t('node.publish.failed')}
			{account?.status === 'logged_out' && (
				<LinkButton onClick={() => signIn(account)} className="ml-1.5">
					{t('node.publish.signIn')}
				</LinkButton>
			)}
		</>
	)
}
