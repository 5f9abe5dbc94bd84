import { Check, Copy } from 'lucide-react'
import { useLocale } from '../core/locale'
import { Button, type ButtonProps } from '../ui'
import { useCopy } from './useCopy'

/** Copies a text, and says for a moment that it did. */
export function CopyButton({ text, ...look }: { text: string } & Pick<ButtonProps, 'look' | 'size'>) {
	const { t } = useLocale()
	const { isCopied, copy } = useCopy()
	return (
		<Button look="quiet" size="sm" {...look} onClick={() => void copy(text)}>
			{isCopied ? <Check /> : <Copy />}
			{t(isCopied ? 'canvas.copied' : 'canvas.copy')}
		</Button>
	)
}
