import type { MouseEventHandler } from 'react'

/** A busy button takes no clicks but keeps the keyboard's focus, which a disabled one loses. */
export const busyProps = (busy: boolean | undefined, onClick: MouseEventHandler<HTMLButtonElement> | undefined) =>
	busy
		? {
				'aria-busy': true,
				'aria-disabled': true,
				onClick: (event: Parameters<MouseEventHandler<HTMLButtonElement>>[0]) => event.preventDefault(),
			}
		: { onClick }
