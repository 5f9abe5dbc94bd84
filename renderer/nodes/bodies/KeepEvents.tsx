import type { ComponentProps, KeyboardEvent, SyntheticEvent } from 'react'
import { keepPlainKeys } from '../../ui'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** Keys that press a button, and keys that the canvas would use to delete or move the node. */
const KEPT_BY_BUTTONS = /^(Enter| |Delete|Backspace|Arrow.*)$/

/**
 * Keeps key presses from the canvas, except those with Ctrl or Cmd. On a button, only `KEPT_BY_BUTTONS` are kept from
 * it, because a pressed button stays focused and the canvas's other shortcuts must still work then.
 */
function keepKeys(event: KeyboardEvent): void {
	const isOnButton = event.target instanceof Element && event.target.closest('button, a') !== null
	if (!isOnButton || KEPT_BY_BUTTONS.test(event.key)) keepPlainKeys(event)
}

/** Keeps presses and clicks in here from the canvas, so that they neither drag the node nor move the view. */
export const KeepEvents = (props: ComponentProps<'div'>) => (
	// biome-ignore lint/a11y/noStaticElementInteractions: the controls inside are the interactive ones
	<div {...props} onPointerDown={stop} onClick={stop} onDoubleClick={stop} onKeyDown={keepKeys} />
)
