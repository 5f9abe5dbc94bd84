/*
 * Shows the workspace's current toast in a corner of the window, with its reason in the user's
 * language.
 */
import { createPortal } from 'react-dom'
import { cn } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { MendLink } from '../../frame/windows/MendLink'
import { type ToastKind, toastClass } from '../../ui'
import { useWorkspace } from './useWorkspace'

/**
 * As a `Record` over `ToastKind`, it fails to compile when a kind has no colour.
 */
const DOTS: Record<ToastKind, string> = {
	info: 'bg-info',
	success: 'bg-success',
	warning: 'bg-warning',
	error: 'bg-destructive',
}

/**
 * The status element stays in the page without a toast, so that screen readers notice when a text
 * arrives in it.
 */
export function WorkspaceToast() {
	const { locale } = useLocale()
	const toast = useWorkspace((workspace) => workspace.toast)
	// Placed outside the page's own elements, so that it also lies above an open dialog.
	return createPortal(
		<div role="status" className="pointer-events-none fixed top-edge right-edge z-[60] max-w-96">
			{toast && (
				<div className={cn(toastClass, 'animate-appear items-center gap-2.5')}>
					<span className={cn('size-2 shrink-0 rounded-full', DOTS[toast.kind])} />
					<span>
						{translateReason(toast.message, locale)}
						<MendLink why={toast.why ?? toast.message} className="pointer-events-auto" />
					</span>
				</div>
			)}
		</div>,
		document.body,
	)
}
