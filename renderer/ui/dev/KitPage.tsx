/*
 * Puts the sample groups into a page with two columns, under a header that switches look, accent
 * and language. Each select reads its current value from a hook and hands the pick to the setter
 * of the same hook, so the samples can be compared under different settings.
 */
import type { ReactNode } from 'react'
import { useLocale } from '../../core/locale'
import { ACCENT_CHOICES, useAccent, useTheme } from '../../core/theme'
import { AppLogo, Select } from '..'
import { Buttons } from './Buttons'
import { Fields } from './Fields'
import { Floating } from './Floating'
import { Notices } from './Notices'
import { Panels } from './Panels'

/**
 * Uses each value as its own label, so `auto` is shown as "auto". The type parameter keeps the
 * exact texts as the type instead of widening them to `string`, which lets the setters below serve
 * directly as `onChange`.
 */
const optionsOf = <Value extends string>(values: readonly Value[]) => values.map((value) => ({ value, label: value }))
const looks = optionsOf(['auto', 'light', 'dark'])
const accents = optionsOf(ACCENT_CHOICES)
const languages = optionsOf(['zh-CN', 'en-US'])

/** Shows most controls of `renderer/ui` on one page, for developers. `npm run dev` prints its address. */
export function KitPage() {
	const { mode, setMode } = useTheme()
	const { color, setColor } = useAccent()
	const { locale, setLocale } = useLocale()

	return (
		<main className="h-full overflow-y-auto">
			<header className="flex items-center gap-3 px-8 pt-8 pb-4">
				<AppLogo height={28} />
				<h1 className="flex-1 font-semibold text-xl tracking-tight">Kit</h1>
				<Select label="Look" value={mode} options={looks} onChange={setMode} className="w-24" />
				<Select label="Accent" value={color} options={accents} onChange={setColor} className="w-28" />
				<Select label="Language" value={locale} options={languages} onChange={setLocale} className="w-28" />
			</header>
			<div className="columns-2 gap-10 px-8 pb-16">
				<Section title="Buttons">
					<Buttons />
				</Section>
				<Section title="Floating">
					<Floating />
				</Section>
				<Section title="Fields">
					<Fields />
				</Section>
				<Section title="Panels">
					<Panels />
				</Section>
				<Section title="Notices">
					<Notices />
				</Section>
			</div>
		</main>
	)
}

/**
 * `break-inside-avoid` keeps a group whole, where the column layout could otherwise split it
 * between the two columns.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
	<section className="mb-9 grid break-inside-avoid gap-4">
		<h2 className="font-medium text-muted-foreground text-xs">{title}</h2>
		{children}
	</section>
)
