/*
 * Offers the accent colours as tiles and stores the chosen one through `useAccent`. If the theme
 * in use comes from a plugin, a note that the accent comes from the theme takes the place of the
 * tiles.
 */
import { useLocale } from '../../core/locale'
import { ACCENT_CHOICES, accentColorsFor, useAccent, useTheme } from '../../core/theme'
import { ChoiceTile } from '../window/ChoiceTile'

export function AccentChooser() {
	const { t } = useLocale()
	const { resolved, prefs, themes } = useTheme()
	const { color, setColor } = useAccent()
	// Only the theme of the mode now showing counts. A plugin theme in the dark slot does not hide
	// the tiles while the page is light.
	const themeId = resolved === 'dark' ? prefs.darkTheme : prefs.lightTheme
	// An id that is not in `themes` finds nothing, so the tiles are shown.
	if (themes.find((theme) => theme.id === themeId)?.source === 'plugin') {
		return <p className="px-4 py-3 text-muted-foreground">{t('settings.appearance.accentFromTheme')}</p>
	}
	return (
		<div className="grid grid-cols-2 gap-2.5 px-4 py-3 min-[700px]:grid-cols-4">
			{ACCENT_CHOICES.map((accent) => {
				// The colours are worked out for the current mode, so the tiles change with it
				// while the stored `accent` stays the same.
				const { primary, foreground } = accentColorsFor(accent, resolved)
				return (
					<ChoiceTile
						key={accent}
						isChosen={color === accent}
						onClick={() => setColor(accent)}
						// Each tile shows its own colour, also while it is chosen.
						style={color === accent ? { borderColor: primary } : undefined}
						className="flex-col items-stretch gap-2.5 p-2.5"
					>
						<span aria-hidden className="flex items-center gap-2">
							<span className="h-3.5 flex-1 rounded-full" style={{ background: primary }} />
							<span className="flex h-3.5 w-6 justify-end rounded-full p-0.5" style={{ background: primary }}>
								<span className="size-2.5 rounded-full" style={{ background: foreground }} />
							</span>
							<span className="size-3.5 rounded-xs border-[1.5px]" style={{ borderColor: primary }} />
						</span>
						<span className="truncate">{t(`settings.appearance.accent.${accent}`)}</span>
					</ChoiceTile>
				)
			})}
		</div>
	)
}
