import { type RefObject, useEffect } from 'react'
import { useView } from '../../canvas/store'

/** Gives the keyboard to the field that a node is written in, when somebody has come to write there. */
export function useCalledField(nodeId: string, field: RefObject<{ focus(): void } | null>): void {
	const isCalled = useView((view) => view.writingNodeId === nodeId)
	useEffect(() => {
		if (!isCalled) return
		field.current?.focus()
		useView.setState({ writingNodeId: undefined })
	}, [isCalled, field])
}
