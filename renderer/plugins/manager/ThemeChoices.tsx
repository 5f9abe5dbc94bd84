import { Check } from 'lucide-react'
import type { ThemeRecord } from '#shared'
import { isOfPlugin } from '../../contributions/registries/pluginUiRegistry'
import { useLocale } from '../../core/locale'
import { useTheme } from '../../core/theme'
import { Badge, Button, ColorStrip } from '../../ui'

/** The themes of an enabled plugin, each with a button that selects it for the dark or the light mode. */
export function ThemeChoices({ pluginId }: { pluginId: string }) {
	const { themes } = useTheme()
	const own = themes.filter(({ id, source }) => source === 'plugin' && isOfPlugin(id, pluginId))
	if (own.length === 0) return null
	return (
		<div className="relative flex flex-wrap gap-x-5 gap-y-2">
			{own.map((theme) => (
				<ThemeChoice key={theme.id} theme={theme} isNamed={own.length > 1} />
			))}
		</div>
	)
}

interface ThemeChoiceProps {
	theme: ThemeRecord
	/** `false` for a plugin's only theme, because the plugin's name already stands above it. */
	isNamed: boolean
}

function ThemeChoice({ theme: { id, label, appearance, preview }, isNamed }: ThemeChoiceProps) {
	const { t } = useLocale()
	const { prefs, resolved, setSlotTheme, setMode } = useTheme()
	const isChosen = id === (appearance === 'dark' ? prefs.darkTheme : prefs.lightTheme)

	return (
		<div className="flex flex-wrap items-center gap-2">
			<ColorStrip colors={preview} />
			{isNamed && <span>{label}</span>}
			{isChosen ? (
				<Badge tone="success">
					<Check aria-hidden className="size-3" />
					{t(`themeChoice.chosen.${appearance}`)}
				</Badge>
			) : (
				<Button size="sm" onClick={() => setSlotTheme(appearance, id)}>
					{t(appearance === 'dark' ? 'marketTab.applyDark' : 'marketTab.applyLight')}
				</Button>
			)}
			{/* The chosen theme is for the other mode, so nothing has changed on screen yet. */}
			{isChosen && resolved !== appearance && (
				<Button size="sm" onClick={() => setMode(appearance)}>
					{t(`themeChoice.switch.${appearance}`)}
				</Button>
			)}
		</div>
	)
}
