import { type RefObject, useEffect } from 'react'
import { useView } from '../../canvas/store'

/**
 * Moves the focus to a node's field when `writingNodeId` names that node, for example because the user has just added
 * it.
 */
export function useCalledField(nodeId: string, field: RefObject<{ focus(): void } | null>): void {
	const isCalled = useView((view) => view.writingNodeId === nodeId)
	useEffect(() => {
		if (!isCalled) return
		field.current?.focus()
		useView.setState({ writingNodeId: undefined })
	}, [isCalled, field])
}
