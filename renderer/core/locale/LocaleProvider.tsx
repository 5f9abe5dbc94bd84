import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { ipcClient } from '../ipcClient'
import { onPush } from '../pageBridge'
import type { TextKey } from './dictionaries'
import {
	applyDocumentLang,
	isSupportedLocale,
	LOCALE_STORAGE_KEY,
	type Locale,
	readStoredLocale,
	storeLocale,
} from './storedLocale'
import { type TextArgs, translateFor } from './translate'

interface LocaleContextValue {
	locale: Locale
	/** Switches this window and every other one. */
	setLocale(locale: Locale): void
	t<Key extends TextKey>(key: Key, ...params: TextArgs<Key>): string
}

export type Translate = LocaleContextValue['t']

const LocaleContext = createContext<LocaleContextValue | null>(null)

// Set before anything is drawn, because the browser chooses fonts by the document's language.
applyDocumentLang(readStoredLocale())

export function LocaleProvider({ children }: { children: ReactNode }) {
	const [locale, setActiveLocale] = useState(readStoredLocale)

	useEffect(() => {
		applyDocumentLang(locale)
	}, [locale])
	useEffect(() => followOtherWindows(setActiveLocale), [])

	const value = useMemo<LocaleContextValue>(
		() => ({
			locale,
			setLocale(next) {
				setActiveLocale(next)
				storeLocale(next)
				tellLocale(next)
			},
			t: (key, ...params) => translateFor(locale, key, ...params),
		}),
		[locale],
	)
	return <LocaleContext value={value}>{children}</LocaleContext>
}

export function useLocale(): LocaleContextValue {
	const value = useContext(LocaleContext)
	if (!value) throw new Error('useLocale must be used within a LocaleProvider')
	return value
}

/** Sends the language to the other windows, and to the main process, which needs it for the system's dialogs. */
export function tellLocale(locale = readStoredLocale()): void {
	if (!globalThis.pageBridge) return
	ipcClient.locale.set.invoke(locale).catch(() => {
		// The other windows still follow, because they read the stored language when they are focused.
	})
}

function followOtherWindows(apply: (locale: Locale) => void): () => void {
	const applySupported = (value: unknown) => {
		if (isSupportedLocale(value)) apply(value)
	}
	const stopPush = onPush('locale:changed', applySupported)
	const listening = new AbortController()
	const { signal } = listening
	window.addEventListener(
		'storage',
		(event) => {
			if (event.key === LOCALE_STORAGE_KEY) applySupported(event.newValue)
		},
		{ signal },
	)
	// A window that missed both notices catches up here.
	window.addEventListener('focus', () => apply(readStoredLocale()), { signal })
	return () => {
		stopPush()
		listening.abort()
	}
}
