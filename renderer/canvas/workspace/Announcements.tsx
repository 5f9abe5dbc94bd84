import { createPortal } from 'react-dom'
import { useWorkspace } from './useWorkspace'

/** Lets screen readers read out the texts of `announce`. Always there, because a new element would not be read out. */
export function Announcements() {
	const { text, id } = useWorkspace((workspace) => workspace.announced) ?? {}
	return createPortal(
		// `aria-live` is spelled out, because an open dialog hides all elements without it from screen readers.
		<div role="status" aria-live="polite" className="sr-only">
			<p key={id}>{text}</p>
		</div>,
		document.body,
	)
}
