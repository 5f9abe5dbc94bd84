import { Bot } from 'lucide-react'
import { type UIEvent, useLayoutEffect, useRef, useState } from 'react'
import { type ChatItem, findLastUserMessageIndex } from '#shared'
import { useLocale } from '../core/locale'
import { Button } from '../ui'
import { focusComposer } from './focusComposer'
import { useDraft } from './prompts'
import { TranscriptEntry } from './TranscriptEntry'
import { UnseenChoice } from './UnseenChoice'
import { useAgent } from './useAgent'

/** The chat scrolls along with new items unless the user has scrolled up by more than this. */
const AT_END_PX = 40
/** How many items are drawn at first, because drawing all of a long chat is slow. Scrolling up draws older ones. */
const DRAWN_AT_ONCE = 40
const NEAR_TOP_PX = 800

export function Transcript() {
	const isNew = useAgent(({ entries, status }) => entries.length === 0 && status !== 'thinking')
	return isNew ? <Welcome /> : <Chat />
}

function Chat() {
	const entries = useAgent((agent) => agent.entries)
	const isThinking = useAgent((agent) => agent.status === 'thinking')
	const last = entries.at(-1)
	const isAnswering = last?.kind === 'message' && last.role === 'assistant' && last.open
	const scroller = useFollowEnd(entries[findLastUserMessageIndex(entries)]?.id)
	const { first, drawOlder } = useOlderItems(entries)
	return (
		<>
			<div
				ref={scroller}
				onScroll={drawOlder}
				className="min-h-0 flex-1 overflow-y-auto overflow-x-hidden contain-strict"
			>
				<div className="grid grid-cols-1 gap-2.5 p-3">
					{entries.slice(first).map((item) => (
						<TranscriptEntry key={item.id} item={item} isAnimating={isThinking && item === last} />
					))}
					{isThinking && !isAnswering && <ThinkingIndicator />}
				</div>
			</div>
			<UnseenChoice scroller={scroller} />
		</>
	)
}

/** The index of the first item that is drawn, and a scroll handler that draws older ones near the top. */
function useOlderItems(entries: readonly ChatItem[]) {
	const [firstId, setFirstId] = useState<string>()
	const soughtId = useAgent((agent) => agent.soughtItem?.id)
	const indexOf = (wanted?: string) => entries.findIndex(({ id }) => id === wanted)
	const [known, sought] = [indexOf(firstId), indexOf(soughtId)]
	const drawn = known < 0 ? Math.max(0, entries.length - DRAWN_AT_ONCE) : known
	const first = sought < 0 ? drawn : Math.min(drawn, sought)
	const drawOlder = ({ currentTarget: box }: UIEvent<HTMLElement>) => {
		if (first === 0 || box.scrollTop > NEAR_TOP_PX) return
		// At the very top, the browser wouldn't keep the visible items in place when older ones are added above them.
		if (box.scrollTop === 0) box.scrollTop = 1
		setFirstId(entries[Math.max(0, first - DRAWN_AT_ONCE)]?.id)
	}
	return { first, drawOlder }
}

/**
 * Keeps a box scrolled to its end while it grows, unless the user has scrolled up. A new message of the user scrolls to
 * the end again.
 */
function useFollowEnd(lastSaidId: string | undefined) {
	const scroller = useRef<HTMLDivElement>(null)
	// biome-ignore lint/correctness/useExhaustiveDependencies: whoever says something wants to see the answer
	useLayoutEffect(() => {
		const box = scroller.current
		const content = box?.firstElementChild
		if (!box || !content) return
		let isAtEnd = true
		const stay = (isThere: boolean) => {
			isAtEnd = isThere
			// At the end, scroll anchoring is off. Otherwise the browser scrolls up when old items are removed, and that
			// would be taken for the user's scrolling.
			box.style.overflowAnchor = isThere ? 'none' : ''
		}
		stay(true)
		let top = 0
		const belowPx = () => box.scrollHeight - box.scrollTop - box.clientHeight
		const toEnd = () => {
			if (!isAtEnd) return
			box.scrollTop = box.scrollHeight
			top = box.scrollTop
		}
		const onScroll = () => {
			const wentUp = box.scrollTop < top
			top = box.scrollTop
			// The text may have grown again before this event arrives. Then there is text below the view although the user
			// hasn't left the end, so `wentUp` decides.
			stay(belowPx() < AT_END_PX || (isAtEnd && !wentUp))
		}
		// An answered question loses its buttons. The chat then gets shorter, and the browser scrolls up. Changing `top`
		// before the scroll event keeps `onScroll` from taking that for the user's scrolling.
		const losses = new MutationObserver((changes) => {
			if (isAtEnd && changes.some(({ removedNodes }) => removedNodes.length > 0) && belowPx() < 1) top = box.scrollTop
		})
		losses.observe(content, { childList: true, subtree: true })
		// A `ResizeObserver` is called after the layout, so `toEnd` can scroll without causing another layout.
		const growth = new ResizeObserver(toEnd)
		growth.observe(content)
		growth.observe(box)
		box.addEventListener('scroll', onScroll, { passive: true })
		return () => {
			growth.disconnect()
			losses.disconnect()
			box.removeEventListener('scroll', onScroll)
		}
	}, [lastSaidId])
	return scroller
}

const SUGGESTIONS = [
	'agent.welcome.suggestion.read',
	'agent.welcome.suggestion.errHandling',
	'agent.welcome.suggestion.cover',
] as const

function Welcome() {
	const { t } = useLocale()
	return (
		// `before:h-8` is the space above the title. It shrinks in low windows, so that more suggestions are visible.
		<div className="flex min-h-0 flex-1 flex-col items-center gap-1 overflow-y-auto px-7 pt-2 pb-3 text-center before:h-8">
			<Bot aria-hidden className="mb-2 size-8 text-primary-mark" />
			<div className="font-medium">{t('agent.welcome.title')}</div>
			<div className="mb-3 text-balance text-muted-foreground">{t('agent.welcome.subtitle')}</div>
			{SUGGESTIONS.map((key) => (
				<Button
					key={key}
					className="mt-1.5"
					onClick={(press) => {
						useDraft.setState({ text: t(key) })
						focusComposer(press)
					}}
				>
					{t(key)}
				</Button>
			))}
		</div>
	)
}

function ThinkingIndicator() {
	const { t } = useLocale()
	return (
		<div role="status" className="flex items-center gap-1.5 text-muted-foreground text-xs">
			{t('agent.thinking.label')}
			<span aria-hidden className="flex gap-1">
				{[0, 150, 300].map((delay) => (
					<span
						key={delay}
						className="size-1 animate-thinking rounded-full bg-current"
						style={{ animationDelay: `${delay}ms` }}
					/>
				))}
			</span>
		</div>
	)
}
