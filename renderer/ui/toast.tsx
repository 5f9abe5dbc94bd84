import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import type { CSSProperties, ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { toast as sonner, Toaster } from 'sonner'
import { cn } from '#shared'
import { useLocale } from '../core/locale'

export type ToastKind = 'info' | 'success' | 'warning' | 'error'

const icons = {
	info: <Info aria-hidden className="text-info-ink" />,
	success: <CircleCheck aria-hidden className="text-success-ink" />,
	warning: <TriangleAlert aria-hidden className="text-warning-ink" />,
	error: <CircleAlert aria-hidden className="text-destructive-ink" />,
}

export interface ToastCardProps {
	kind?: ToastKind
	/** One small button, such as "Undo". */
	action?: ReactNode
	children: ReactNode
}

export const toastClass = 'surface-floating flex rounded-lg px-3.5 py-2.5 text-sm'

export const ToastCard = ({ kind = 'info', action, children }: ToastCardProps) => (
	<div
		data-toast
		className={cn(
			// `pointer-events-auto` keeps toasts clickable while an open dialog blocks clicks everywhere else.
			toastClass,
			'pointer-events-auto w-fit max-w-[420px] select-text gap-2.5',
			action ? 'items-center' : 'items-start',
		)}
	>
		<span className="mt-px flex">{icons[kind]}</span>
		<div className="min-w-0 break-words">{children}</div>
		{action}
	</div>
)

export interface ToastOptions {
	action?: ReactNode
	/** A later toast with the same id takes this one's place. */
	id?: string
	/** In place of the usual few seconds. */
	shownMs?: number
	/** It stays until `endToast`. */
	lasts?: boolean
}

/** Shows a passing message about what has happened. For an error in a form, show an ErrorLine beside it instead. */
export function toast(message: ReactNode, kind: ToastKind = 'info', options: ToastOptions = {}): void {
	const { action, id, shownMs, lasts } = options
	const card = () => (
		<ToastCard kind={kind} action={action}>
			{message}
		</ToastCard>
	)
	sonner.custom(card, { id, duration: shownMs, ...(lasts && { duration: Infinity, dismissible: false }) })
}

export const endToast = (id: string): void => void sonner.dismiss(id)

/** Beside the page's root, so that toasts stay in sight above an open dialog. */
export function ToastHost() {
	const { t } = useLocale()
	return createPortal(
		<Toaster
			containerAriaLabel={t('settings.appearance.toast.label')}
			position="bottom-center"
			offset={{ bottom: 'var(--above-toolbar, 72px)' }}
			mobileOffset={{ bottom: 'var(--above-toolbar, 72px)' }}
			// As wide as a ToastCard may be, in the app's own font.
			style={{ '--width': '420px', fontFamily: 'inherit' } as CSSProperties}
			toastOptions={{ unstyled: true, className: 'flex w-full justify-center' }}
		/>,
		document.body,
	)
}
