import { type ComponentProps, type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { CanvasNode } from '#shared'
import { nodeById, updateNode } from '../../canvas/store'
import { recordStep } from '../../canvas/workspace/steps'
import { nodeText, withText } from './nodeText'

interface NodeTextAreaProps extends Omit<ComponentProps<'textarea'>, 'ref'> {
	node: CanvasNode
	ref?: RefObject<HTMLTextAreaElement | null>
	/** Which of the node's texts it is; the one that the node shows unless told otherwise. */
	read?(node: CanvasNode): string
	write?(node: CanvasNode, text: string): Partial<CanvasNode>
	/** The typing has ended, by leaving the field or because it is gone. What this changes belongs to the same step. */
	onLeave?(): void
}

/** Writes into a node as someone types; all of it is one undo step. */
export function NodeTextArea(props: NodeTextAreaProps) {
	const { node, ref, read = nodeText, write = withText, onLeave, ...rest } = props
	const own = useRef<HTMLTextAreaElement>(null)
	const area = ref ?? own
	const [initial] = useState(() => read(node))
	const isChanged = useRef(false)
	const text = read(node)

	// The field keeps a text of its own: filled by React it would lose its caret, and half-composed Chinese words.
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
			spellCheck={false}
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
				// Another window came to the front: the caret is still in here.
				if (document.activeElement !== target) leave()
			}}
		/>
	)
}
