/*
 * Writes a text to the clipboard and swaps the button's icon and label for 1500 ms. A failed write
 * is reported and leaves the button as it was.
 */
import { Check, Copy } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '../ui'
import { useLocale } from './locale'
import { reportUiError } from './reportUiError'

const SAYS_SO_MS = 1500

/** Copies a text, and says for a moment that it did. */
export function CopyButton({ text }: { text: string }) {
	const { t } = useLocale()
	const [copiedAt, setCopiedAt] = useState(0)
	useEffect(() => {
		if (copiedAt === 0) return
		const timer = setTimeout(() => setCopiedAt(0), SAYS_SO_MS)
		return () => clearTimeout(timer)
	}, [copiedAt])
	const copy = async () => {
		try {
			await navigator.clipboard.writeText(text)
			// The time serves as a new value for each copy, so copying again restarts the timer
			// instead of being cut short by the old one.
			setCopiedAt(Date.now())
		} catch (error) {
			reportUiError(error, { context: 'clipboard.write', userMessage: t('errors.copyFailed') })
		}
	}
	return (
		<Button look="quiet" size="sm" onClick={() => void copy()}>
			{copiedAt > 0 ? <Check /> : <Copy />}
			{t(copiedAt > 0 ? 'canvas.copied' : 'canvas.copy')}
		</Button>
	)
}
