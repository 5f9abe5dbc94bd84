export { Button, type ButtonProps } from './Button'
export { answerConfirm, confirm, type Question } from './confirm'
export {
	Dialog,
	DialogClose,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	DialogTrigger,
} from './Dialog'
export { IconButton, type IconButtonProps } from './IconButton'
export { Input, type InputProps, TextArea } from './Input'
export { Kbd } from './Kbd'
export { ContextMenu, Menu, MenuItem, MenuLabel, MenuSeparator, SubMenu } from './Menu'
export { Popover, PopoverAnchor, PopoverClose, PopoverContent, PopoverTrigger } from './Popover'
export { Spinner } from './Spinner'
export { Tooltip } from './Tooltip'
export { ToastCard, ToastHost, type ToastKind, toast } from './toast'
export { UiHosts } from './UiHosts'
