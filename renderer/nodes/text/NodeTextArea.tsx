import { type ComponentProps, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { CanvasNode } from '#shared'
import { nodeById, updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { nodeText, withText } from './nodeText'

interface NodeTextAreaProps extends Omit<ComponentProps<'textarea'>, 'ref'> {
	node: CanvasNode
	ref?: RefObject<HTMLTextAreaElement | null>
	/** Reads the text from the node. Without this function, the field holds the text that the node shows. */
	read?(node: CanvasNode): string
	write?(node: CanvasNode, text: string): Partial<CanvasNode>
	/**
	 * Called when the field loses the focus or is removed. Changes that are made here belong to the same undo step as the
	 * typing.
	 */
	onLeave?(): void
}

/** Writes into a node as the user types. The undo step for that is added when the field loses the focus. */
export function NodeTextArea(props: NodeTextAreaProps) {
	const { node, ref, read = nodeText, write = withText, onLeave, ...rest } = props
	const own = useRef<HTMLTextAreaElement>(null)
	const area = ref ?? own
	const [initial] = useState(() => read(node))
	const isChanged = useRef(false)
	const text = read(node)

	// React doesn't control the field's text. Otherwise the caret would be lost, and Chinese words that are being
	// composed.
	// biome-ignore lint/correctness/useExhaustiveDependencies: a changed text is the reason to look
	useLayoutEffect(() => {
		const latest = nodeById(node.id)
		const field = area.current
		if (!field || !latest || field.value === read(latest)) return
		const { selectionStart, selectionEnd } = field
		field.value = read(latest)
		field.setSelectionRange(selectionStart, selectionEnd)
	}, [node.id, text])

	const leave = () => {
		if (!nodeById(node.id)) return
		onLeave?.()
		if (isChanged.current) recordStep()
		isChanged.current = false
	}
	const latestLeave = useRef(leave)
	latestLeave.current = leave
	useEffect(() => () => latestLeave.current(), [])

	return (
		<textarea
			{...rest}
			ref={area}
			defaultValue={initial}
			onChange={({ target }) => {
				const latest = nodeById(node.id)
				if (!latest) return
				updateNode(node.id, write(latest, target.value))
				isChanged.current = true
			}}
			onCompositionStart={({ currentTarget }) => {
				currentTarget.dataset.composing = node.id
			}}
			onCompositionEnd={({ currentTarget }) => {
				delete currentTarget.dataset.composing
			}}
			onBlur={({ target }) => {
				// If only the window has lost the focus, the caret is still in this field.
				if (document.activeElement !== target) leave()
			}}
		/>
	)
}
