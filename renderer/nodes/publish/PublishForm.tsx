/*
 * Puts together the whole form of a publish node, from its sources to its results, and starts the
 * run. Media flow one way: wired nodes give `upstream`, the node's settings turn that into `post`,
 * and the sections below show both. Publishing first asks `checkPublishNode` and calls
 * `executeNode` only if there is no objection. What became of the user's last action is kept here,
 * while the progress and errors of a run are read from the node's `lastRun`.
 */
import { Ellipsis, Send, SlidersHorizontal, Trash2 } from 'lucide-react'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { type CanvasNode, errorText, type PublishAccount } from '#shared'
import { useCanvas } from '../../canvas/store'
import { deleteNode } from '../../canvas/workspace/actions/changeBoard'
import { amendNode } from '../../canvas/workspace/steps'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { ipcClient } from '../../core/ipcClient'
import { translateReason, useLocale } from '../../core/locale'
import { followPublishLists, usePublishLists } from '../../core/publishing/publishLists'
import { Badge, Button, ErrorLine, IconButton, Menu, MenuItem } from '../../ui'
import { forgetUploadError, useNodeUpload } from '../assets/nodeUploads'
import { KeepEvents } from '../bodies/KeepEvents'
import { sourcesToCome } from '../composite/compositeInputs'
import { nodesBeingRejoined } from '../composite/landComposite'
import { executeNode } from '../defined/executeNode'
import { withData } from '../nodeFields'
import { SourceNames } from '../references/SourceNames'
import { sourceNodes } from '../references/upstreamAssets'
import { AccountChoice, PlatformChoice } from './AccountChoice'
import { Advanced } from './Advanced'
import { Attachments } from './Attachments'
import { PostTexts } from './PostTexts'
import { PublishResults } from './PublishResults'
import {
	assetsOfPost,
	isAllPublished,
	isPublishing,
	type PostMedia,
	postMedia,
	publishSettings,
	shortId,
	type UpstreamMedia,
	upstreamMedia,
} from './publishData'
import { cancelPublishRun } from './publishRuns'
import { checkPublishNode } from './publishRuntime'
import { followPosts, postSources, whySeveralFilms } from './readPost'
import { Section } from './Section'

/** How the last thing that the user did in the form has ended. */
interface LastAction {
	/**
	 * The message of an action that threw, such as a sign-in window that couldn't be opened.
	 */
	error?: string
	/** Nothing was posted, because `checkPublishNode` found a reason against it. */
	isRefused?: boolean
	/** The account whose sign-in window was opened. */
	signInId?: string
}

/** Everything about a post: what goes out, to whom, and how that went. */
export function PublishForm({ node }: NodeBodyProps) {
	const [isAdvancedOpen, setAdvancedOpen] = useState(false)
	const [{ error, isRefused, signInId = '' }, setLastAction] = useState<LastAction>({})
	// A refusal disappears as soon as the user has corrected its cause.
	const refusal = useSyncExternalStore(followPosts, () => (isRefused ? checkPublishNode(node.id)[0] : undefined))
	// Comes from the shared lists and not from the call that opens the window, so it can appear
	// after that call has ended.
	const signInError = usePublishLists(({ checkErrors }) => checkErrors[signInId])
	// `sourceNodes` is asked again on each change of the board. `useShallow` keeps the earlier
	// list while it holds the same nodes, so moving an unrelated node doesn't render the form
	// again.
	const upstream = upstreamMedia(assetsOfPost(useCanvas(useShallow((board) => sourceNodes(node.id, board)))))
	const post = postMedia(upstream, publishSettings(node))
	// An empty post passes no kind to `AccountChoice`, so no account is called unfit before there
	// is something to send.
	const hasMedia = post.films.length + post.images.length > 0
	useEffect(followPublishLists, [])
	// Without a dependency list this runs after every render. That ends only because
	// `storePayload` writes nothing if the payload is unchanged; its own write causes another
	// render.
	useEffect(() => storePayload(node, upstream))

	const act = async (action: () => Promise<unknown>) => {
		// Clears the error, the refusal and the remembered sign-in together, so a message from an
		// earlier action can't stay beside a new one.
		setLastAction({})
		try {
			await action()
		} catch (failure) {
			setLastAction({ error: errorText(failure) })
		}
	}
	const publish = async () => {
		// The footer puts an upload error before the error of a run, so an old one would hide why
		// this run failed.
		forgetUploadError(node.id)
		// Stores only that there was a refusal. Its text is asked for anew as the post changes,
		// which lets it vanish or give way to the next reason.
		if (checkPublishNode(node.id).length > 0) return setLastAction({ isRefused: true })
		// Errors from here on are stored in the node, which shows them.
		await executeNode(node.id).catch(() => {})
	}
	const signIn = ({ platform, id: accountId }: PublishAccount) =>
		void act(async () => {
			await ipcClient.publish.login.open.invoke({ platform, accountId })
			// Set only after the window has opened; if that fails, `act` shows the error instead.
			setLastAction({ signInId: accountId })
		})

	return (
		<div className="flex h-full flex-col gap-3 text-sm">
			<Header node={node} isAdvancedOpen={isAdvancedOpen} onToggleAdvanced={() => setAdvancedOpen(!isAdvancedOpen)} />
			<KeepEvents className="-mx-3 grid min-h-0 flex-1 grid-cols-1 content-start gap-4 overflow-y-auto px-3">
				<Source node={node} upstream={upstream} post={post} />
				<PlatformChoice node={node} />
				<AccountChoice node={node} kind={hasMedia ? post.kind : undefined} signIn={signIn} />
				<PostTexts node={node} />
				<Attachments node={node} post={post} />
				<Advanced node={node} isOpen={isAdvancedOpen} onToggle={setAdvancedOpen} />
			</KeepEvents>
			<KeepEvents className="-mx-3 -mb-3 grid grid-cols-1 gap-2 border-t bg-muted/40 p-3">
				<PublishResults node={node} signIn={signIn} />
				<Footer node={node} error={error || refusal || signInError} publish={() => act(publish)} />
			</KeepEvents>
		</div>
	)
}

/** Stores the first wired film and the wired pictures in the node's data for plugins. A run reads the wires itself. */
function storePayload({ id, data }: CanvasNode, { films: [film], images }: UpstreamMedia): void {
	// Without a film the `video` key is left out altogether, so that the comparison below sees the
	// same text as for a node without a payload.
	const payload = { ...(film && { video: { name: film.name, url: film.url } }), images }
	// Compares as text, so the order of the keys matters: `video` before `images`. A new node
	// without wires gives `{"images":[]}` on both sides and isn't written to.
	if (JSON.stringify(data?.payload ?? { images: [] }) === JSON.stringify(payload)) return
	amendNode(id, (node) => ({ ...node, ...withData(node, { payload }) }))
}

interface HeaderProps {
	node: CanvasNode
	isAdvancedOpen: boolean
	onToggleAdvanced(): void
}

function Header({ node, isAdvancedOpen, onToggleAdvanced }: HeaderProps) {
	const { t } = useLocale()
	const { lastRun } = publishSettings(node)
	return (
		<header className="flex items-center gap-2.5">
			<span className="grid size-8 shrink-0 place-items-center rounded-md bg-primary/15 text-primary-ink">
				<Send aria-hidden />
			</span>
			<div className="min-w-0 flex-1">
				<div className="truncate font-semibold">{t('node.type.publish')}</div>
				<div className="truncate text-muted-foreground text-xs">{t('node.type.desc.publish')}</div>
			</div>
			{isAllPublished(lastRun) && <Badge tone="success">● {t('node.publish.ready')}</Badge>}
			<KeepEvents>
				<Menu
					align="end"
					trigger={
						<IconButton size="sm" label={t('node.publish.more')}>
							<Ellipsis />
						</IconButton>
					}
				>
					<MenuItem icon={<SlidersHorizontal />} checked={isAdvancedOpen} onSelect={onToggleAdvanced}>
						{t('node.publish.toggleAdvanced')}
					</MenuItem>
					<MenuItem icon={<Trash2 />} danger onSelect={() => deleteNode(node.id)}>
						{t('node.publish.deleteNode')}
					</MenuItem>
				</Menu>
			</KeepEvents>
		</header>
	)
}

interface SourceProps {
	node: CanvasNode
	upstream: UpstreamMedia
	post: PostMedia
}

function Source({ node, upstream: { films, images }, post }: SourceProps) {
	const { t, locale } = useLocale()
	const sources = useCanvas(useShallow((board) => postSources(node.id, board)))
	// Nodes that are being rejoined are listed with those at work, since their result is still to
	// come as well.
	const joined = useCanvas(useShallow((board) => nodesBeingRejoined(sources, board)))
	const { atWork, empty, outdated } = sourcesToCome(sources)
	// Describes the wired media only, and a film wins over pictures. The warning about several
	// films looks at the whole post instead, including films that the user added.
	const found =
		films.length > 0
			? t('node.publish.sourceVideo')
			: images.length > 0
				? t('node.publish.sourceImages', { count: images.length })
				: t('node.publish.sourceEmpty')
	return (
		<Section title={t('node.publish.source')}>
			<div className="rounded-lg border px-3 py-2">
				<div className="font-medium">{t('node.publish.sourceUpstream')}</div>
				{post.films.length > 1 ? (
					<div className="text-warning-ink text-xs">{translateReason(whySeveralFilms(post.films), locale)}</div>
				) : (
					<div className="text-muted-foreground text-xs">{found}</div>
				)}
				<SourceNames text="sources.atWork" sources={[...atWork, ...joined]} />
				<SourceNames text="sources.empty" sources={empty} />
				<SourceNames text="sources.outdated" sources={outdated} />
			</div>
		</Section>
	)
}

interface FooterProps {
	node: CanvasNode
	/** The error of the user's last action in the form. */
	error: string | undefined
	publish(): Promise<void>
}

function Footer({ node, error, publish }: FooterProps) {
	const { t } = useLocale()
	const upload = useNodeUpload(node.id)
	// Covers the time from the press until the node shows a run, in which `isRunning` is still
	// false and the button would look idle.
	const [isAsking, setAsking] = useState(false)
	const { lastRun } = publishSettings(node)
	const { jobId } = lastRun ?? {}
	const isRunning = isPublishing(lastRun)
	// The last action in the form comes first, then a failed upload, then the last run. Nothing is
	// shown during a run, whose outcome is still open.
	const failure = error || upload.error || lastRun?.error
	const press = async () => {
		setAsking(true)
		// The form wraps this in `act`, which catches errors, so the next line is reached even
		// after a failure.
		await publish()
		setAsking(false)
	}
	// Cancelling needs the job's id, so that button appears only once the run has one. Publishing
	// is disabled during an upload, as the new files aren't in the node yet.
	return (
		<>
			{failure && !isRunning && <ErrorLine className="text-xs">{failure}</ErrorLine>}
			<div className="flex items-center gap-2">
				<span className="min-w-0 flex-1 truncate text-muted-foreground text-xs">
					{[t('node.publish.output'), ...(jobId ? [shortId(jobId)] : [])].join(' · ')}
				</span>
				{isRunning && jobId && (
					<Button look="quiet" onClick={() => void cancelPublishRun(jobId)}>
						{t('common.cancel')}
					</Button>
				)}
				<Button look="primary" busy={isRunning || isAsking} disabled={upload.isBusy} onClick={() => void press()}>
					{!isRunning && !isAsking && <Send />}
					{t(isRunning ? 'node.publish.running' : 'node.publish.run')}
				</Button>
			</div>
		</>
	)
}
