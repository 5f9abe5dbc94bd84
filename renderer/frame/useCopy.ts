/*
 * Writes to the clipboard and keeps the time of the last success, which a timer resets to 0. A
 * failure is reported to the user and leaves that time alone.
 */
import { useEffect, useState } from 'react'
import { useLocale } from '../core/locale'
import { reportUiError } from './reportUiError'

const SAYS_SO_MS = 1500

/** Copies a text, and tells for a moment that it did. */
export function useCopy() {
	const { t } = useLocale()
	const [copiedAt, setCopiedAt] = useState(0)
	useEffect(() => {
		if (copiedAt === 0) return
		const timer = setTimeout(() => setCopiedAt(0), SAYS_SO_MS)
		// Copying again after 1000 ms drops the first timer, so `isCopied` lasts until 2500 ms.
		return () => clearTimeout(timer)
	}, [copiedAt])
	const copy = async (text: string): Promise<void> => {
		try {
			await navigator.clipboard.writeText(text)
			setCopiedAt(Date.now())
		} catch (error) {
			reportUiError(error, { context: 'clipboard.write', userMessage: t('errors.copyFailed') })
		}
	}
	return { isCopied: copiedAt > 0, copy }
}
