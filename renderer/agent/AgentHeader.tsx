/*
 * Draws the top bar of the agent panel: the name of the running tool, a status badge, and buttons
 * that act on the session or close the panel. All of it follows the state read through `useAgent`,
 * and the session switcher appears only once there are session entries.
 */
import { Bot, ListTree, Power, X } from 'lucide-react'
import { type AgentStatus, cn } from '#shared'
import { closeAgent } from '../canvas/workspace/actions/openPanels'
import { type TextKey, useLocale } from '../core/locale'
import { openTrace } from '../frame/windows/openWindow'
import { Badge, IconButton } from '../ui'
import { SessionSwitcher } from './SessionSwitcher'
import { endSession } from './sessions'
import { useAgent } from './useAgent'

export function AgentHeader() {
	const { t } = useLocale()
	// Without a session the title falls back to the general one, and the buttons for trace and end
	// are absent.
	const session = useAgent((agent) => agent.session)
	// Blocks only the end button; the trace and the panel's close button keep working.
	const pending = useAgent((agent) => agent.pending)
	const hasSessions = useAgent((agent) => agent.sessionEntries.length > 0)
	return (
		<header className="grid grid-cols-1 gap-2 border-b px-3 py-2">
			<div className="flex items-center gap-1.5">
				<Bot aria-hidden className="text-primary-mark" />
				<h2 className="truncate font-semibold">{session?.cliName ?? t('agent.title')}</h2>
				<AgentStatusBadge />
				<span className="ml-auto" />
				{session && (
					<>
						<IconButton label={t('agent.trace.title')} onClick={() => openTrace(session.traceId)}>
							<ListTree />
						</IconButton>
						<IconButton label={t('agent.end.title')} disabled={pending} onClick={() => void endSession()}>
							<Power />
						</IconButton>
					</>
				)}
				<IconButton label={t('agent.close.title')} shortcut="Esc" onClick={closeAgent}>
					<X />
				</IconButton>
			</div>
			{hasSessions && <SessionSwitcher />}
		</header>
	)
}

/**
 * `satisfies` makes the compiler demand a look for each status, while `as const` keeps the exact
 * values for the badge's tone.
 */
const STATUS_LOOKS = {
	offline: 'neutral',
	spawning: 'warning',
	ready: 'success',
	thinking: 'warning',
	idle: 'success',
} as const satisfies Record<AgentStatus, string>

export const AGENT_STATUS_KEYS = {
	offline: 'agent.status.offline',
	spawning: 'agent.status.spawning',
	ready: 'agent.status.ready',
	thinking: 'agent.status.thinking',
	idle: 'agent.status.idle',
} as const satisfies Record<AgentStatus, TextKey>

function AgentStatusBadge() {
	const { t } = useLocale()
	const status = useAgent((agent) => agent.status)
	// The tone doubles as the sign of work, so the dot pulses for `spawning` and `thinking`.
	// Another status given the warning tone would pulse too.
	const isWorking = STATUS_LOOKS[status] === 'warning'
	return (
		<Badge tone={STATUS_LOOKS[status]}>
			<span className={cn('size-1.5 rounded-full bg-current', isWorking && 'animate-pulse')} />
			{t(AGENT_STATUS_KEYS[status])}
		</Badge>
	)
}
