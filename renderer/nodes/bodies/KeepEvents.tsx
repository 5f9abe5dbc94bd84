import type { ComponentProps, SyntheticEvent } from 'react'
import { keepPlainKeys } from '../../ui'

const stop = (event: SyntheticEvent) => event.stopPropagation()

/** What is pressed or clicked in here never reaches the canvas: no drag, no move of the view. */
export const KeepEvents = (props: ComponentProps<'div'>) => (
	// biome-ignore lint/a11y/noStaticElementInteractions: the controls inside are the interactive ones
	<div {...props} onPointerDown={stop} onClick={stop} onDoubleClick={stop} onKeyDown={keepPlainKeys} />
)
