/*
 * Offers the dark, light and automatic modes as tiles, each with a small picture of its result in
 * the current accent. A click stores the mode through `useTheme`, and the chosen tile follows from
 * the `mode` that comes back.
 */
import { type LucideIcon, Moon, Sun, SunMoon } from 'lucide-react'
import type { ThemeMode } from '#shared'
import { useLocale } from '../../core/locale'
import { useAccent, useTheme } from '../../core/theme'
import { ChoiceTile } from '../window/ChoiceTile'
import { ModePreview } from './ModePreview'

/**
 * The order here is the order of the tiles.
 */
const APPEARANCE_MODES: [mode: ThemeMode, Icon: LucideIcon][] = [
	['dark', Moon],
	['light', Sun],
	['auto', SunMoon],
]

export function ModeChooser() {
	const { t } = useLocale()
	// `mode` is what the user chose and may be `auto`; `resolved` is the look that this leads to
	// now. With `auto`, the heading also tells which one that is.
	const { mode, resolved, setMode } = useTheme()
	const { color } = useAccent()
	return (
		<div className="grid gap-2.5 px-4 py-3">
			<div className="flex items-baseline justify-between gap-4">
				<span className="font-medium">{t('settings.appearance.theme.label')}</span>
				{mode === 'auto' && (
					<span className="text-muted-foreground text-xs">{t(`settings.appearance.theme.system.${resolved}`)}</span>
				)}
			</div>
			<div className="grid grid-cols-3 gap-2.5">
				{APPEARANCE_MODES.map(([choice, Icon]) => (
					<ChoiceTile
						key={choice}
						isChosen={mode === choice}
						onClick={() => setMode(choice)}
						className="flex-col items-stretch gap-2 p-2"
					>
						<ModePreview mode={choice} accent={color} />
						<span className="flex items-center gap-1.5 px-0.5">
							<Icon aria-hidden className="size-3.5 max-[640px]:hidden" />
							{t(`settings.appearance.theme.${choice}`)}
						</span>
					</ChoiceTile>
				))}
			</div>
		</div>
	)
}
