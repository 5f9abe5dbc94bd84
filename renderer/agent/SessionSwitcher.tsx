/*
 * Shows which session of the canvas is active and lets the user change it. Everything displayed
 * comes from `useAgent`; `switchSession` and `createSession` are called without waiting, and the
 * store then brings the new state. Switching is blocked while `pending` is set, beginning a
 * session also while the agent is thinking.
 */
import { ChevronDown, MessageSquarePlus } from 'lucide-react'
import { useShallow } from 'zustand/react/shallow'
import { translateReason, useLocale } from '../core/locale'
import { Button, Menu, MenuItem } from '../ui'
import { createSession, switchSession } from './sessions'
import { useAgent } from './useAgent'

/** A menu of the canvas's sessions, the latest first, and a button that begins a new one. */
export function SessionSwitcher() {
	const { t, locale } = useLocale()
	// The selector builds a new object at each call. `useShallow` compares its fields, without
	// which the store would seem to change each time.
	const { sessionEntries, activeEntryId, pending, status } = useAgent(
		useShallow(({ sessionEntries, activeEntryId, pending, status }) => ({
			sessionEntries,
			activeEntryId,
			pending,
			status,
		})),
	)
	// Undefined if no entry has the active id. The label then says that there is no session, and
	// no menu item is checked.
	const current = sessionEntries.find(({ id }) => id === activeEntryId)
	const titleOf = (title: string) => translateReason(title.trim(), locale)
	// An empty title falls back to the text for a new session. In the menu, the first six
	// characters of the id are added to it, so that several untitled sessions can be told apart.
	const label = current ? titleOf(current.title) || t('agent.session.new') : t('agent.session.none')
	return (
		<div className="flex items-center gap-1.5">
			<Menu
				trigger={
					<Button
						disabled={sessionEntries.length === 0 || pending}
						data-tooltip={current ? t('agent.session.currentLabel', { label }) : t('agent.session.noSessionForCanvas')}
						className="min-w-0 flex-1 justify-between"
					>
						<span className="truncate">{label}</span>
						<ChevronDown className="size-3.5!" />
					</Button>
				}
			>
				{sessionEntries.toReversed().map(({ id, title }) => (
					<MenuItem
						key={id}
						checked={id === current?.id}
						shortcut={id === current?.id ? t('agent.session.currentBadge') : undefined}
						onSelect={() => id !== current?.id && void switchSession(id)}
					>
						{titleOf(title) || `${t('agent.session.new')} · ${id.slice(0, 6)}`}
					</MenuItem>
				))}
			</Menu>
			<Button
				disabled={pending || status === 'thinking'}
				data-tooltip={t('agent.session.new.title')}
				onClick={() => void createSession()}
			>
				<MessageSquarePlus />
				{t('agent.session.new.button')}
			</Button>
		</div>
	)
}
