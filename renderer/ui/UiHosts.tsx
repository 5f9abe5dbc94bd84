import { ConfirmHost } from './ConfirmHost'
import { TooltipHost } from './TooltipHost'
import { ToastHost } from './toast'

/** What `toast`, `confirm` and tooltips draw into; once in every window. */
export const UiHosts = () => (
	<>
		<ToastHost />
		<ConfirmHost />
		<TooltipHost />
	</>
)
