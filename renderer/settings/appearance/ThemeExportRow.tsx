/*
 * Turns the look now on the page into a saved theme. The row starts as a single button and unfolds
 * into a form for the name. Submitting reads the effective tokens, exports them over IPC, reloads
 * the list of themes and puts the new theme into the slot of the current mode. The form stays open
 * afterwards to show success or the error.
 */
import { type FormEvent, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useTheme } from '../../core/theme'
import { useAction } from '../../core/useAction'
import { Button, ErrorLine, Input } from '../../ui'
import { SettingRow } from '../../ui/SettingsPage'
import { Notice } from '../window/Notice'
import { readEffectiveThemeTokens } from './readEffectiveThemeTokens'

const MAX_NAME_LENGTH = 60

/** Saves the current look as a theme, and selects that theme. */
export function ThemeExportRow() {
	const { t } = useLocale()
	const { resolved, prefs, themes, refreshThemes, setSlotTheme } = useTheme()
	const [isOpen, setOpen] = useState(false)
	const [name, setName] = useState('')
	const [isDone, setDone] = useState(false)
	const { run, isRunning, error } = useAction(async () => {
		// Removes the message of an earlier export, so it does not stand beside a new error.
		setDone(false)
		const chosenId = resolved === 'dark' ? prefs.darkTheme : prefs.lightTheme
		// The page's tokens do not include `vibrancy`, so it is taken from the chosen theme. For
		// any value but `none` the field is left out, as spreading `false` adds nothing.
		const isOpaque = themes.find((theme) => theme.id === chosenId)?.vibrancy === 'none'
		// A name of blanks counts as empty and gets the default label.
		const { id } = await ipcClient.themes.exportCurrent.invoke({
			label: name.trim() || t('settings.appearance.export.defaultName'),
			...readEffectiveThemeTokens(resolved),
			...(isOpaque && { vibrancy: 'none' as const }),
		})
		// The list is reloaded first, so the new id can be found in `themes` once the slot points
		// to it.
		await refreshThemes()
		setSlotTheme(resolved, id)
		// Reached only if every step before succeeded; after a failure the typed name stays for
		// another try.
		setName('')
		setDone(true)
	})
	const submit = (event: FormEvent) => {
		// Without this the browser would submit the form itself and reload the page.
		event.preventDefault()
		if (!isRunning) run()
	}
	// Opens the form and also cancels it. The typed name is kept, but the success message is not.
	const toggle = () => {
		setOpen(!isOpen)
		setDone(false)
	}
	if (!isOpen) {
		return (
			<SettingRow label={t('settings.appearance.export.label')} note={t('settings.appearance.export.note')}>
				<Button onClick={toggle}>{t('settings.appearance.export.trigger')}</Button>
			</SettingRow>
		)
	}
	return (
		<form onSubmit={submit} className="grid gap-2.5 px-4 py-3">
			<div className="font-medium">{t('settings.appearance.export.label')}</div>
			{error && <ErrorLine>{error}</ErrorLine>}
			{isDone && <Notice tone="ok">{t('settings.appearance.export.success')}</Notice>}
			<div className="flex flex-wrap gap-2">
				<Input
					autoFocus
					value={name}
					maxLength={MAX_NAME_LENGTH}
					disabled={isRunning}
					placeholder={t('settings.appearance.export.placeholder')}
					aria-label={t('settings.appearance.export.placeholder')}
					onChange={(event) => setName(event.target.value)}
					className="w-auto min-w-48 flex-1"
				/>
				<Button type="submit" look="primary" busy={isRunning} className="h-8">
					{t('settings.appearance.export.button')}
				</Button>
				<Button onClick={toggle} className="h-8">
					{t('settings.appearance.export.cancel')}
				</Button>
			</div>
		</form>
	)
}
