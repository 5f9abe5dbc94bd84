import { useEffect, useMemo, useRef } from 'react'
import { searchNodes } from '#shared'
import { wireToFoundNode } from '../pointer/pickReference'
import { isEditable } from '../pointer/pressNode'
import { NodeSearchPopup } from '../quick-add/NodeSearchPopup'
import { nodeById, setSelectedEdgeId, setSelectedNodeIds, useCanvas, useView } from '../store'
import { unfoldAround } from '../workspace/actions/moveView'
import { canvasHasKeys } from '../workspace/keyOwner'
import { useCallbacks } from './CallbacksContext'
import { focusNode } from './camera'
import { hiddenNodeIds } from './culling'

const close = () => useView.setState({ search: undefined, searchHits: undefined })

function deselect(): void {
	setSelectedNodeIds([])
	setSelectedEdgeId(undefined)
	// Also takes the focus from the node, because its focus ring looks like a selection.
	const { activeElement } = document
	if (activeElement instanceof HTMLElement && activeElement.matches('.node')) activeElement.blur()
}

/**
 * Ctrl+F finds nodes instead of text on the page. Escape ends the picking of references, or else the search, or else
 * the selection.
 */
export function NodeSearch() {
	const query = useView((view) => view.search)
	const callbacks = useCallbacks()
	/** The element that had the focus before the search was opened. */
	const before = useRef<Element>(null)
	const nodes = useCanvas((canvas) => canvas.nodes)
	const layers = useCanvas((canvas) => canvas.layers)
	const matches = useMemo(() => {
		const hidden = hiddenNodeIds(nodes, layers)
		return searchNodes(nodes, query ?? '').filter(({ id }) => !hidden.has(id))
	}, [nodes, layers, query])

	useEffect(() => {
		const onKeyDown = (event: KeyboardEvent) => {
			if (event.isComposing) return
			// Ctrl or Cmd, but not both, because on a Mac Ctrl+Cmd+F switches to full screen.
			if (event.ctrlKey !== event.metaKey && event.key.toLowerCase() === 'f') {
				event.preventDefault()
				if (useView.getState().search === undefined) before.current = document.activeElement
				useView.setState({ search: '' })
			} else if (event.key === 'Escape' && !event.defaultPrevented) {
				const { refTargetId, search } = useView.getState()
				if (refTargetId) useView.setState({ refTargetId: undefined })
				else if (search !== undefined) close()
				else if (!isEditable(event.target) && canvasHasKeys(event)) deselect()
			}
		}
		window.addEventListener('keydown', onKeyDown)
		return () => window.removeEventListener('keydown', onKeyDown)
	}, [])

	useEffect(() => {
		useView.setState({ searchHits: matches.length > 0 ? new Set(matches.map((node) => node.id)) : undefined })
	}, [matches])

	if (query === undefined) return null
	const goBack = () => {
		if (before.current instanceof HTMLElement) before.current.focus()
		close()
	}
	return (
		<NodeSearchPopup
			query={query}
			matches={matches}
			onQueryChange={(search) => useView.setState({ search })}
			onSelect={(id) => {
				const found = nodeById(id)
				if (found && wireToFoundNode(found, callbacks)) return goBack()
				unfoldAround(id)
				focusNode(id)
				close()
			}}
			onClose={goBack}
		/>
	)
}
