import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import type { NodeKind } from '../kinds/nodeKind'

interface QuickPromptsProps {
	prompts: NodeKind['quickPrompts']
	/** The node has a text, so the prompts ask to rework it instead of writing a new one. */
	hasText: boolean
	onSend(prompt: string): void
}

export function QuickPrompts({ prompts, hasText, onSend }: QuickPromptsProps) {
	const { t } = useLocale()
	return prompts.map(({ label, prompt, rework }) => {
		const wish = t(hasText ? rework : prompt)
		return (
			<Button
				key={label}
				data-tooltip={wish}
				onClick={() => onSend(wish)}
				className="rounded-full border-transparent bg-secondary"
			>
				{t(label)}
			</Button>
		)
	})
}
