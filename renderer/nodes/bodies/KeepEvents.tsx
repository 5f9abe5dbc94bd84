import type { ComponentProps, KeyboardEvent, SyntheticEvent } from 'react'
import { keepPlainKeys } from '../../ui'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** What a button does with keys, and what would delete or move its node. */
const KEPT_BY_BUTTONS = /^(Enter| |Delete|Backspace|Arrow.*)$/

/** A button that was pressed has the focus from then on: whoever goes on with the canvas finds its other keys there. */
function keepKeys(event: KeyboardEvent): void {
	const isOnButton = event.target instanceof Element && event.target.closest('button, a') !== null
	if (!isOnButton || KEPT_BY_BUTTONS.test(event.key)) keepPlainKeys(event)
}

/** What is pressed or clicked in here never reaches the canvas: no drag, no move of the view. */
export const KeepEvents = (props: ComponentProps<'div'>) => (
	// biome-ignore lint/a11y/noStaticElementInteractions: the controls inside are the interactive ones
	<div {...props} onPointerDown={stop} onClick={stop} onDoubleClick={stop} onKeyDown={keepKeys} />
)
