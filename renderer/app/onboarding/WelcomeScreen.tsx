import { type ReactNode, useEffect, useRef } from 'react'
import { AppLogo, ignoreSecondClick, Spinner } from '../../ui'
import { LanguageButton } from './LanguageButton'

export interface WelcomeScreenProps {
	logoHeight?: number
	title: string
	/** The buttons that lead to other screens. */
	ways?: ReactNode
	footer?: ReactNode
	children: ReactNode
}

/** A screen before the canvas, such as a step of the tour. The title is at the same place on all of them. */
export function WelcomeScreen({ logoHeight, title, ways, footer, children }: WelcomeScreenProps) {
	const heading = useRef<HTMLHeadingElement>(null)
	useEffect(() => {
		// Where no button takes the focus, screen readers start at the new title.
		if (document.activeElement === document.body) heading.current?.focus()
	}, [])
	return (
		<main aria-label={title} onClickCapture={ignoreSecondClick} className="absolute inset-0 pt-[max(0px,50vh-266px)]">
			<div className="flex max-h-full min-h-[min(532px,100%)] w-words animate-fade-in flex-col px-[calc((var(--spacing-words)-396px)/2)] py-6">
				<div className="flex h-[88px] shrink-0 items-end pb-4">{logoHeight && <AppLogo height={logoHeight} />}</div>
				<h1 ref={heading} tabIndex={-1} className="mb-2 font-semibold text-2xl outline-none">
					{title}
				</h1>
				{/* The padding leaves room for the focus rings of buttons at the edges. */}
				<div className="-m-1 min-h-0 flex-auto overflow-y-auto p-1">
					<div className="grid gap-4 text-base [&>p+p]:-mt-3">{children}</div>
				</div>
				{ways && <div className="flex justify-between gap-2 pt-4">{ways}</div>}
				{footer}
			</div>
			<LanguageButton />
		</main>
	)
}

export const ScreenText = ({ children }: { children: ReactNode }) => (
	<p className="text-pretty text-muted-foreground">{children}</p>
)

export const WaitingScreen = () => (
	<main className="grid h-full place-items-center bg-background text-muted-foreground">
		<Spinner />
	</main>
)
