import { useLocale } from '../../core/locale'
import { Button } from '../../ui'
import type { NodeKind } from '../kinds/nodeKind'

interface QuickPromptsProps {
	prompts: NodeKind['quickPrompts']
	onSend(prompt: string): void
}

export function QuickPrompts({ prompts, onSend }: QuickPromptsProps) {
	const { t } = useLocale()
	return prompts.map(({ label, prompt }) => (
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
