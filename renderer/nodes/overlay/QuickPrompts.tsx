import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import type { NodeKind } from '../kinds/nodeKind'

interface QuickPromptsProps {
	prompts: NodeKind['quickPrompts']
	/** What stands in the node: it is worked on, not replaced by something else. */
	text: string
	onSend(prompt: string): void
}

export function QuickPrompts({ prompts, text, onSend }: QuickPromptsProps) {
	const { t } = useLocale()
	return prompts.map(({ label, prompt, rework }) => {
		const wish = t(text ? rework : prompt)
		return (
			<Button
				key={label}
				data-tooltip={wish}
				onClick={() => onSend(text ? `${wish}\n\n${text}` : wish)}
				className="rounded-full border-transparent bg-secondary"
			>
				{t(label)}
			</Button>
		)
	})
}
