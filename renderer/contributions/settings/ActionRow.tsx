/*
 * Draws a settings row with a button and runs the row's `action` when it is clicked. A click may
 * first ask for confirmation, then clears the earlier result, waits for the action, and shows
 * either the string that it returned or its error. `onDone` follows success and failure alike, so
 * that the tab is drawn again with whatever the action changed.
 */
import {
	Check,
	Download,
	ExternalLink,
	KeyRound,
	type LucideIcon,
	Play,
	Plus,
	RefreshCw,
	Star,
	Trash2,
	Upload,
} from 'lucide-react'
import { useState } from 'react'
import { errorText } from '#shared'
import { Button, type ButtonProps, confirm } from '../../ui'
import { Row } from './Row'
import { readFlag, type SettingItem } from './settingsTab'

const SETTING_ACTION_ICONS: Record<string, LucideIcon> = {
	Check,
	Download,
	ExternalLink,
	KeyRound,
	Play,
	Plus,
	RefreshCw,
	Star,
	Trash2,
	Upload,
}

/**
 * An item without a variant counts as `default` and looks `primary`. A variant that isn't listed
 * here, such as `ghost`, ends up as `outline`.
 */
const LOOKS: Record<string, ButtonProps['look']> = { default: 'primary', destructive: 'danger' }

/** A plugin's button, with the message or the error of the last click. */
export function ActionRow({ item, onDone }: { item: SettingItem; onDone(): void }) {
	const [isRunning, setRunning] = useState(false)
	const [said, setSaid] = useState('')
	const [error, setError] = useState('')
	// `Object.hasOwn` keeps a name like `constructor` from finding an inherited member, which
	// would then be drawn as an icon. An unknown or absent name gives a button without an icon.
	const Icon = Object.hasOwn(SETTING_ACTION_ICONS, item.icon ?? '') ? SETTING_ACTION_ICONS[item.icon!] : undefined

	const run = async () => {
		const label = item.actionLabel ?? item.name
		const question = { title: item.confirm ?? '', confirmLabel: label, danger: item.variant === 'destructive' }
		if (item.confirm && !(await confirm(question))) return
		setRunning(true)
		setSaid('')
		setError('')
		try {
			const answer = await item.action?.()
			if (typeof answer === 'string') setSaid(answer)
		} catch (failure) {
			setError(errorText(failure))
		} finally {
			setRunning(false)
			onDone()
		}
	}
	return (
		<Row item={item} error={error}>
			<div className="flex items-center justify-end gap-2.5">
				{said && (
					<span role="status" className="min-w-0 break-words text-success-ink text-xs">
						{said}
					</span>
				)}
				<Button
					look={LOOKS[item.variant ?? 'default'] ?? 'outline'}
					busy={isRunning}
					disabled={readFlag(item.disabled, false)}
					onClick={() => void run()}
				>
					{Icon && !isRunning && <Icon aria-hidden />}
					{item.actionLabel ?? item.name}
				</Button>
			</div>
		</Row>
	)
}
