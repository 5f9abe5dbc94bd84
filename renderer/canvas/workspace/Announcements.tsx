import { createPortal } from 'react-dom'
import { useWorkspace } from './useWorkspace'

/** What `announce` says: nobody sees it. It is always there, as a new one would not be read out. */
export function Announcements() {
	const { text, id } = useWorkspace((workspace) => workspace.announced) ?? {}
	return createPortal(
		// Said in so many words, it is also heard beside an open dialog.
		<div role="status" aria-live="polite" className="sr-only">
			<p key={id}>{text}</p>
		</div>,
		document.body,
	)
}
