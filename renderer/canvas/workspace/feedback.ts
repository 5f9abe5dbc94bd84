import { useEffect } from 'react'
import type { Why } from '#shared'
import { useInterfaceSettings } from '../../core/interfaceSettings'
import { translateStored } from '../../core/locale'
import { type SoundEffect, useSoundEffect } from '../../core/sound'
import { wayToMend } from '../../frame/windows/wayToMend'
import type { ToastKind } from '../../ui'
import { useWorkspace } from './useWorkspace'

const TOAST_MS = 3000
/** For errors and warnings with more to read, and for toasts with something to press. */
const LONG_TOAST_MS = 10_000
const LETTERS_A_LINE = 40
let toastTimer = 0

/**
 * Shows a toast in place of the one before. The user can switch off those that are neither errors nor warnings. Errors
 * also play a sound. `why` is the reason that the message contains. If that can be fixed in the settings, the toast
 * links to them.
 */
export function showToast(message: string, kind: ToastKind = 'info', why?: Why): void {
	const isNeeded = kind === 'error' || kind === 'warning'
	if (!isNeeded && !useInterfaceSettings.getState().toastEnabled) return
	useWorkspace.setState({ toast: { message, kind, ...(why && { why }) } })
	if (kind === 'error') playSound('error')
	clearTimeout(toastTimer)
	const isLong = (isNeeded && message.length > LETTERS_A_LINE) || wayToMend(why ?? message)
	const lastsMs = isLong ? LONG_TOAST_MS : TOAST_MS
	toastTimer = window.setTimeout(() => useWorkspace.setState({ toast: undefined }), lastsMs)
}

const NEWS_MS = 1000
let news: string[] = []
let lastNewsId = 0

/** Lets screen readers read out what appears on the screen. Texts within a second are read out as one sentence. */
export function announce(text: string): void {
	if (news.length === 0)
		setTimeout(() => {
			useWorkspace.setState({ announced: { id: ++lastNewsId, text: [...new Set(news)].join('; ') } })
			news = []
		}, NEWS_MS)
	news.push(text)
}

export const announceAbout = (name: string, text: string): void =>
	announce(translateStored('canvas.news', { name, news: text }))

let play: ((effect: SoundEffect) => void) | undefined
export const playSound = (effect: SoundEffect): void => play?.(effect)

/** Gives the actions, which live outside React, the window's sound. */
export function useWorkspaceSound(): void {
	const playEffect = useSoundEffect()
	useEffect(() => {
		play = playEffect
		return () => {
			play = undefined
		}
	}, [playEffect])
}
