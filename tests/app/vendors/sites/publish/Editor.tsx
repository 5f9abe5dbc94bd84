import { useRef, useState } from 'react'

/** An editor that keeps its text in its own state. A text that is pasted right after the focus is lost. */
export function Editor({ className, onText }: { className: string; onText(text: string): void }) {
	const [text, setText] = useState('')
	const readyAt = useRef(Number.POSITIVE_INFINITY)
	return (
		// biome-ignore lint/a11y/noStaticElementInteractions: as on the real sites
		<div
			className={className}
			contentEditable
			suppressContentEditableWarning
			onFocus={() => {
				readyAt.current = performance.now() + 100
			}}
			onPaste={(event) => {
				event.preventDefault()
				if (performance.now() < readyAt.current) return
				const pasted = text + event.clipboardData.getData('text/plain')
				setText(pasted)
				onText(pasted)
			}}
		>
			{text}
		</div>
	)
}
