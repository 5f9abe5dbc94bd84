export { Alert, AlertDescription, ErrorLine } from './Alert'
export { AppLogo } from './AppLogo'
export { Badge } from './Badge'
export { Button, type ButtonProps } from './Button'
export { Card, CardAction, CardContent, CardHeader, CardTitle } from './Card'
export { Checkbox } from './Checkbox'
export { Chip } from './Chip'
export { ColorStrip } from './ColorStrip'
export { ColorWell } from './ColorWell'
export { Combobox } from './Combobox'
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
export { EmptyState } from './EmptyState'
export { Field } from './Field'
export { FloatingPanel, panelHasKeys } from './FloatingPanel'
export { FullView } from './FullView'
export { GridInSight } from './GridInSight'
export { IconButton, type IconButtonProps } from './IconButton'
export { Input, type InputProps, TextArea } from './Input'
export { Kbd } from './Kbd'
export { keepPlainKeys } from './keepPlainKeys'
export { LazyMarkdown } from './LazyMarkdown'
export { ListRow } from './ListRow'
export { ContextMenu, Menu, MenuItem, MenuLabel, MenuSeparator, SubMenu } from './Menu'
export { Popover, PopoverAnchor, PopoverClose, PopoverContent, PopoverTrigger } from './Popover'
export { Progress } from './Progress'
export { SavedInput, type SavedInputProps } from './SavedInput'
export { type Option, Select } from './Select'
export { Slider } from './Slider'
export { Spinner } from './Spinner'
export { Switch } from './Switch'
export { SideTab, SideTabHeading, Tab, TabList, TabPanel, Tabs } from './Tabs'
export { ToolbarDivider } from './ToolbarDivider'
export { Tooltip } from './Tooltip'
export { endToast, ToastCard, ToastHost, type ToastKind, toast } from './toast'
export { UiHosts } from './UiHosts'
