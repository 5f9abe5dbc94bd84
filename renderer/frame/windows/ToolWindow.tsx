import { X } from 'lucide-react'
import { type ReactNode, useEffect } from 'react'
import { useLocale } from '../../core/locale'
import { Badge, IconButton } from '../../ui'
import { closeOnEscape, closeRoleWindow } from './closeRoleWindow'

interface ToolWindowProps {
	title: string
	/** Beside the title, where there is room. */
	badge?: string
	subtitle?: string
	/** Beside the title, before the button that closes the window. */
	actions?: ReactNode
	/** Below the title. It stays while the rest scrolls. */
	tools?: ReactNode
	/** Stays at the bottom. */
	footer?: ReactNode
	children: ReactNode
}

/** The frame of a secondary window. Escape closes it. */
export function ToolWindow({ title, badge, subtitle, actions, tools, footer, children }: ToolWindowProps) {
	const { t } = useLocale()
	useEffect(() => {
		document.title = `Vellora · ${title}`
	}, [title])
	useEffect(closeOnEscape, [])
	return (
		<div className="flex h-full flex-col">
			<header className="grid gap-3 border-b px-5 pt-4 pb-3.5">
				<div className="flex items-start gap-2">
					<div className="mr-auto grid min-w-0 gap-0.5">
						<div className="flex items-center gap-2">
							<h1 className="font-semibold text-xl tracking-tight">{title}</h1>
							{badge && <Badge className="max-sm:hidden">{badge}</Badge>}
						</div>
						{subtitle && <p className="text-pretty text-muted-foreground">{subtitle}</p>}
					</div>
					{actions}
					<IconButton label={t('common.close')} shortcut="Esc" onClick={closeRoleWindow}>
						<X />
					</IconButton>
				</div>
				{tools}
			</header>
			<main className="min-h-0 flex-1 overflow-y-auto p-5">{children}</main>
			{footer && <footer className="flex items-center gap-2 border-t px-5 py-3">{footer}</footer>}
		</div>
	)
}
