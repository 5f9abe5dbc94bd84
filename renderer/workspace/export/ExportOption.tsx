import type { ReactNode } from 'react'
import { translateReason, useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { ErrorLine, Spinner } from '../../ui'

/** A `ref` that scrolls a new element into view. It may appear below the lower edge of the window. */
export const scrollToIt = (element: HTMLElement | null): void => element?.scrollIntoView({ block: 'nearest' })

interface ExportOptionProps {
	name: 'json' | 'svg' | 'png' | 'share' | 'import'
	icon: ReactNode
	action(): Promise<void>
	/** Shown below the option, such as the result of the action. */
	children?: ReactNode
}

/** One way to export or import a board. If it fails, the reason is shown below it. */
export function ExportOption({ name, icon, action, children }: ExportOptionProps) {
	const { t, locale } = useLocale()
	const { run, isRunning, error } = useAction(action)
	const message = translateReason(error, locale)
	return (
		<div className="grid gap-1.5">
			<button
				type="button"
				aria-busy={isRunning}
				disabled={isRunning}
				onClick={run}
				className="surface-card flex items-center gap-3.5 rounded-lg px-4 py-3 text-left transition hover:bg-accent disabled:opacity-60"
			>
				<span className="grid size-9 shrink-0 place-items-center rounded-md bg-muted text-muted-foreground [&_svg]:size-[18px]">
					{isRunning ? <Spinner /> : icon}
				</span>
				<span className="grid gap-0.5">
					<span className="font-medium">{t(`export.${name}.title`)}</span>
					<span className="text-pretty text-muted-foreground text-sm">{t(`export.${name}.desc`)}</span>
				</span>
			</button>
			{error && (
				<div ref={scrollToIt}>
					<ErrorLine boxed>
						{name === 'share' || name === 'import' ? t(FAILURES[name], { message }) : message}
					</ErrorLine>
				</div>
			)}
			{children}
		</div>
	)
}

const FAILURES = { share: 'export.share.failed', import: 'export.import.error' } as const
