/*
 * Lists the themes that fit one mode as tiles and reports a click to the parent, which owns the
 * choice. Each tile shows up to four preview colours, the label and, where text would stand out
 * too little from its background, a warning with the measured ratio.
 */
import { type Appearance, contrastRatio, type ThemePrefs, type ThemeRecord } from '#shared'
import { useLocale } from '../../core/locale'
import { Badge, ColorStrip, Tooltip } from '../../ui'
import { ChoiceTile } from '../window/ChoiceTile'

const READABLE_CONTRAST = 4.5

interface ThemeSlotPickerProps {
	label: string
	slot: Appearance
	prefs: ThemePrefs
	themes: readonly ThemeRecord[]
	onPick(slot: Appearance, themeId: string): void
}

/** Selects the theme for the light mode, or for the dark mode. */
export function ThemeSlotPicker({ label, slot, prefs, themes, onPick }: ThemeSlotPickerProps) {
	const chosenId = slot === 'light' ? prefs.lightTheme : prefs.darkTheme
	// A theme that does not state its appearance counts as light, so it is offered in the light
	// slot only.
	return (
		<div className="grid gap-2.5 px-4 py-3">
			<div className="font-medium">{label}</div>
			<div className="grid grid-cols-2 gap-2.5 min-[760px]:grid-cols-3">
				{themes
					.filter((theme) => (theme.appearance ?? 'light') === slot)
					.map((theme) => (
						<ChoiceTile key={theme.id} isChosen={theme.id === chosenId} onClick={() => onPick(slot, theme.id)}>
							<ColorStrip colors={theme.preview.slice(0, 4)} />
							<span className="truncate">{theme.label}</span>
							<LowContrastBadge colors={theme.colors} />
						</ChoiceTile>
					))}
			</div>
		</div>
	)
}

/** The `colors` of built-in themes are empty, so these themes never get this badge. */
function LowContrastBadge({ colors }: Pick<ThemeRecord, 'colors'>) {
	const { t } = useLocale()
	const ratio = contrastRatio(colors.foreground ?? '', colors.background ?? '')
	// No badge if no ratio can be worked out, or if it is 4.5 or more. A ratio of 3.26 gets one,
	// and its tooltip says 3.3.
	if (ratio === null || ratio >= READABLE_CONTRAST) return null
	return (
		<Tooltip text={t('settings.appearance.lowContrast.tooltip', { ratio: ratio.toFixed(1) })}>
			<Badge tone="warning">{t('settings.appearance.lowContrast.badge')}</Badge>
		</Tooltip>
	)
}
