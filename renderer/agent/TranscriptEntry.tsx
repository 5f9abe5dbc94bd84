/*
 * Draws a chat item according to its `kind`. Messages go into bubbles that can be copied, plans
 * and permissions into cards that the user can answer, and errors, warnings and system messages
 * into a coloured `Note`. `memo` compares `item` by identity, so a changed item has to arrive as a
 * new object; one changed in place would stay on the screen as it was.
 */
import { Bot, Brain, Check, CircleAlert, File, TriangleAlert, X } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import { type ChatItem, type ChatItemOf, cn } from '#shared'
import { useLocale } from '../core/locale'
import { AgentChecksEntry } from './AgentChecksEntry'
import { CopyableBubble } from './CopyableBubble'
import { PermissionCard } from './PermissionCard'
import { PlanProposalCard } from './PlanProposalCard'
import { ReasonText } from './ReasonText'
import { Reply } from './Reply'

interface TranscriptEntryProps {
	/**
	 * The `kind` of this union decides which other fields exist. The `switch` below narrows it, so
	 * the components can ask for exactly their own kind.
	 */
	item: ChatItem
	/** The agent is working, and this is the last item. If it is an answer, more text may come. */
	isAnimating: boolean
}

/** One item of the chat. Thanks to `memo`, a new event doesn't render the whole chat again. */
export const TranscriptEntry = memo(({ item, isAnimating }: TranscriptEntryProps) => {
	switch (item.kind) {
		// Any role other than 'user' is drawn as the agent's. Only the agent's message gets
		// `isAnimating`, as the other kinds don't show text that is still arriving.
		case 'message':
			return item.role === 'user' ? <UserMessage item={item} /> : <AgentMessage item={item} isAnimating={isAnimating} />
		case 'thought':
			return <Thought text={item.text} />
		case 'tool':
			return <ToolLine item={item} />
		case 'checks':
			return <AgentChecksEntry item={item} />
		case 'plan':
			return <PlanProposalCard item={item} />
		case 'permission':
			return <PermissionCard item={item} />
		case 'error':
			return (
				<Note icon={<CircleAlert />} className="bg-destructive/12 text-destructive-ink">
					{item.text}
				</Note>
			)
		case 'warn':
			return (
				<Note icon={<TriangleAlert />} className="bg-warning/18 text-warning-ink">
					{item.text}
				</Note>
			)
		// The tone only changes the colours: 'warning' looks like a `warn` item but keeps the
		// robot icon, and anything else is muted.
		case 'system':
			return (
				<Note
					icon={<Bot />}
					className={item.tone === 'warning' ? 'bg-warning/18 text-warning-ink' : 'bg-muted text-muted-foreground'}
				>
					{item.text}
				</Note>
			)
		case 'usage':
			return <Usage item={item} />
		// An item of a kind not listed above takes up no space instead of breaking the chat.
		default:
			return null
	}
})

/**
 * The text is shown exactly as typed, with its line breaks and without Markdown. It may be empty
 * if only files were sent, and then no paragraph is drawn. The names of the files are inside the
 * bubble, so copying includes them. The reversed row puts the copy button to the left of the
 * bubble.
 */
function UserMessage({ item: { text, attachments = [] } }: { item: ChatItemOf<'message'> }) {
	const { t } = useLocale()
	return (
		<CopyableBubble
			speaker={t('agent.speaker.user')}
			label={t('agent.message.copyUser')}
			className="max-w-[92%] flex-row-reverse justify-self-end"
		>
			<div className="grid gap-1.5 rounded-xl bg-primary/15 px-3 py-2 text-base">
				{attachments.length > 0 && (
					<div className="flex flex-wrap gap-1">
						{attachments.map(({ name, mimeType }, index) => (
							<span
								key={index}
								data-tooltip={`${name}（${mimeType}）`}
								className="flex min-w-0 items-center gap-1 rounded-sm bg-card px-1.5 py-0.5 text-xs"
							>
								<File aria-hidden className="size-3.5" />
								<span className="truncate">{name}</span>
							</span>
						))}
					</div>
				)}
				{text && <p className="wrap-anywhere select-text whitespace-pre-wrap">{text}</p>}
			</div>
		</CopyableBubble>
	)
}

/**
 * Unlike the user's text, this goes through `Reply`, which formats it. The copy button therefore
 * yields the displayed text, not the Markdown source.
 */
function AgentMessage({ item, isAnimating }: { item: ChatItemOf<'message'>; isAnimating: boolean }) {
	const { t } = useLocale()
	return (
		<CopyableBubble
			speaker={t('agent.speaker.agent')}
			label={t('agent.message.copyAssistant')}
			className="max-w-full justify-self-start"
		>
			<div className="rounded-xl border bg-card px-3 py-2">
				<Reply text={item.text} isAnimating={isAnimating} />
			</div>
		</CopyableBubble>
	)
}

/**
 * Closed at first. The browser's `details` element keeps track of whether it is open, so no React
 * state is needed.
 */
function Thought({ text }: { text: string }) {
	const { t } = useLocale()
	return (
		<details className="text-muted-foreground text-xs">
			<summary className="flex w-fit cursor-default list-none items-center gap-1.5 hover:text-foreground">
				<Brain aria-hidden className="size-3.5" />
				{t('agent.message.thinking')}
			</summary>
			<p className="wrap-anywhere mt-1.5 select-text whitespace-pre-wrap border-l-2 pl-2.5">{text}</p>
		</details>
	)
}

/**
 * Any status besides 'pending' and 'done' gets the cross. The title stays on one line, and the
 * tooltip holds all of it.
 */
const ToolLine = ({ item: { title, status } }: { item: ChatItemOf<'tool'> }) => (
	<div className="flex min-w-0 items-center gap-1.5 font-mono text-muted-foreground text-xs [&>svg]:size-3.5">
		{status === 'pending' ? (
			<span className="mx-1 size-1.5 shrink-0 animate-pulse rounded-full bg-warning" />
		) : status === 'done' ? (
			<Check aria-hidden className="text-success-ink" />
		) : (
			<X aria-hidden className="text-destructive-ink" />
		)}
		<span data-tooltip={title} className="truncate">
			{title}
		</span>
	</div>
)

interface NoteProps {
	icon: ReactNode
	className: string
	/**
	 * A plain string rather than nodes, because `ReasonText` splits it into lines to translate
	 * them.
	 */
	children: string
}

const Note = ({ icon, className, children }: NoteProps) => (
	<div className={cn('flex items-start gap-2 rounded-md px-2.5 py-2 [&>svg]:mt-px', className)}>
		{icon}
		<ReasonText className="min-w-0">{children}</ReasonText>
	</div>
)

function Usage({ item }: { item: ChatItemOf<'usage'> }) {
	// Defaults are evaluated from left to right, so the total can use the two before it. It is
	// added up only if the agent reports none: 1200 and 300 give 1500, but a reported total of
	// 2000 stays.
	const { inputTokens = 0, outputTokens = 0, totalTokens = inputTokens + outputTokens } = item
	// Zero counts become falsy and are filtered out. The example without a reported total reads
	// "↑1200 ↓300 1500 tokens"; without any counts the line is empty.
	const parts = [
		inputTokens && `↑${inputTokens}`,
		outputTokens && `↓${outputTokens}`,
		totalTokens > 0 && `${totalTokens} tokens`,
	]
	return <div className="text-right font-mono text-muted-foreground text-xs">{parts.filter(Boolean).join(' ')}</div>
}
