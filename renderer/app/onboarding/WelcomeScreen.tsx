import { type MouseEvent, type ReactNode, useEffect, useRef } from 'react'
import { AppLogo, Spinner } from '../../ui'
import { LanguageButton } from './LanguageButton'

export interface WelcomeScreenProps {
	logoHeight?: number
	title: string
	footer?: ReactNode
	children: ReactNode
}

/** One thing at a time, in the middle of the window. */
export function WelcomeScreen({ logoHeight, title, footer, children }: WelcomeScreenProps) {
	const heading = useRef<HTMLHeadingElement>(null)
	useEffect(() => {
		// Where no button takes the focus, screen readers start at the new title.
		if (document.activeElement === document.body) heading.current?.focus()
	}, [])
	return (
		<main
			aria-label={title}
			onClickCapture={ignoreSecondClick}
			className="relative h-full overflow-y-auto bg-background"
		>
			<div className="mx-auto flex min-h-full w-[396px] animate-fade-in flex-col justify-center py-4">
				{logoHeight && (
					<div className="mb-4 flex">
						<AppLogo height={logoHeight} />
					</div>
				)}
				<h1 ref={heading} tabIndex={-1} className="mb-2 font-semibold text-2xl outline-none">
					{title}
				</h1>
				<div className="grid gap-4 text-base [&>p+p]:-mt-3">{children}</div>
				{footer}
			</div>
			<LanguageButton />
		</main>
	)
}

/** The second half of a double click was meant for the screen before: there "Continue" stood where "Back" is now. */
function ignoreSecondClick(event: MouseEvent): void {
	if (event.detail > 1) event.stopPropagation()
}

export const ScreenText = ({ children }: { children: ReactNode }) => (
	<p className="text-pretty text-muted-foreground">{children}</p>
)

export const WaitingScreen = () => (
	<main className="grid h-full place-items-center bg-background text-muted-foreground">
		<Spinner />
	</main>
)
