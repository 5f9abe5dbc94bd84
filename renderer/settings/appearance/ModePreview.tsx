/*
 * Draws small pictures of the window for the mode tiles, built only from coloured spans.
 * `ModePreview` turns a mode into one or two tones, and each tone becomes a miniature with its own
 * page colours and accent.
 */
import type { Appearance, ThemeMode } from '#shared'
import { type Accent, accentColorsFor } from '../../core/theme'

/**
 * Fixed colours rather than theme variables, so the dark picture stays dark while the page is
 * light.
 */
const PREVIEW_TONE_COLORS = {
	dark: { page: '#141417', rail: '#1c1c20', line: '#3a3a41' },
	light: { page: '#ffffff', rail: '#f4f4f5', line: '#d4d4d8' },
}

const Bar = ({ width, color, height = 3 }: { width: string; color: string; height?: number }) => (
	<span className="block rounded-full" style={{ width, height, background: color }} />
)

/** A miniature window in the colours of the dark or the light mode. */
function MiniWindowPreview({ tone, accent }: { tone: Appearance; accent: Accent }) {
	const { page, rail, line } = PREVIEW_TONE_COLORS[tone]
	// Worked out for the tone of the picture, not for the current mode of the page.
	const { primary } = accentColorsFor(accent, tone)
	return (
		<span className="flex h-full flex-1" style={{ background: page }}>
			<span className="flex w-[26%] flex-col gap-1 px-[5%] pt-2" style={{ background: rail }}>
				<Bar width="80%" color={primary} />
				<Bar width="60%" color={line} />
				<Bar width="67%" color={line} />
			</span>
			<span className="flex flex-1 flex-col gap-1.5 px-[7%] pt-2">
				<Bar width="50%" color={line} />
				<Bar width="75%" color={line} />
				<Bar width="33%" color={primary} height={5} />
			</span>
		</span>
	)
}

/**
 * `auto` gives two miniatures side by side, light on the left, and `flex-1` makes them share the
 * width equally. Any other mode gives one that fills the frame.
 */
export const ModePreview = ({ mode, accent }: { mode: ThemeMode; accent: Accent }) => (
	<span aria-hidden className="flex h-14 overflow-hidden rounded-sm border">
		{(mode === 'auto' ? (['light', 'dark'] as const) : [mode]).map((tone) => (
			<MiniWindowPreview key={tone} tone={tone} accent={accent} />
		))}
	</span>
)
