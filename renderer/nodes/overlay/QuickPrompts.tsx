import { useLocale } from '../../app/locale'
import { Button } from '../../ui'

const QUICK_PROMPTS = [
	['node.overlay.chip.creativeCopy', 'node.overlay.prompt.creative'],
	['node.overlay.chip.brief', 'node.overlay.prompt.brief'],
	['node.overlay.chip.brainstorm', 'node.overlay.prompt.brainstorm'],
] as const

/** Prompts that are sent with one click. */
export function QuickPrompts({ onSend }: { onSend(prompt: string): void }) {
	const { t } = useLocale()
	return QUICK_PROMPTS.map(([label, prompt]) => (
		<Button
			key={label}
			data-tooltip={t(prompt)}
			onClick={() => onSend(t(prompt))}
			className="rounded-full border-transparent bg-secondary"
		>
			{t(label)}
		</Button>
	))
}
