import { Moon } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { AppLogo, Switch } from '..'
import { Buttons } from './Buttons'
import { Fields } from './Fields'
import { Floating } from './Floating'
import { Notices } from './Notices'
import { Panels } from './Panels'

/** The whole kit on one page, for those who build it: `npm run dev`, then /kit.html. */
export function KitPage() {
	const [isDark, setDark] = useState(() => matchMedia('(prefers-color-scheme: dark)').matches)
	useEffect(() => {
		document.documentElement.classList.toggle('dark', isDark)
	}, [isDark])

	return (
		<main className="h-full overflow-y-auto">
			<header className="flex items-center gap-3 px-8 pt-8 pb-4">
				<AppLogo height={28} />
				<h1 className="flex-1 font-semibold text-xl tracking-tight">Kit</h1>
				<Moon aria-hidden className="text-muted-foreground" />
				<Switch label="Dark look" checked={isDark} onChange={setDark} />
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

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
	<section className="mb-9 grid break-inside-avoid gap-4">
		<h2 className="font-medium text-muted-foreground text-xs">{title}</h2>
		{children}
	</section>
)
