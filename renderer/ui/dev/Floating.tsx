/*
 * Lays out samples of what floats above the page: menus, panels, dialogs, questions, tips and
 * toasts. The panel, the full view and the context menu are opened through state kept here and
 * closed by their `onClose`, which resets that state. The popover, the dialog and the menu are
 * given no open state by this component. Both menus show the same `Items`, and each enabled entry
 * ends in a toast.
 */
import { Box, ChevronDown, Frame, Group, Image, Trash2, Type, Video } from 'lucide-react'
import { useState } from 'react'
import {
	Button,
	ContextMenu,
	confirm,
	Dialog,
	DialogClose,
	DialogContent,
	DialogDescription,
	DialogFooter,
	DialogTitle,
	DialogTrigger,
	FloatingPanel,
	FullView,
	Input,
	Menu,
	MenuItem,
	MenuLabel,
	MenuSeparator,
	Popover,
	PopoverContent,
	PopoverTrigger,
	SubMenu,
	Tooltip,
	toast,
} from '..'

/**
 * A picture that needs no file or network. The markup is encoded because characters such as `<`,
 * `#` and quotes can't be relied on to stand raw in a data address.
 */
const SUNSET = `data:image/svg+xml,${encodeURIComponent(
	'<svg xmlns="http://www.w3.org/2000/svg" width="1600" height="900"><rect width="1600" height="900" fill="coral"/></svg>',
)}`

export function Floating() {
	// Where the context menu opens, in window coordinates; `undefined` while there is no menu to
	// show.
	const [at, setAt] = useState<{ x: number; y: number }>()
	// Has three states: `undefined` before the first answer, then true or false. The button
	// compares with `undefined`, because a plain truth test would hide a "false".
	const [answer, setAnswer] = useState<boolean>()
	// The panel and the full view are mounted only while their flag is set, so state inside them
	// is lost when they close.
	const [isPanelOpen, setPanelOpen] = useState(false)
	const [isFullViewOpen, setFullViewOpen] = useState(false)
	// Waits until the question is answered, then stores the result for the button's text.
	// `confirm` is the imported one: without that import the name would mean the browser's own
	// function, which takes a text and blocks the page.
	const ask = async () =>
		setAnswer(
			await confirm({
				title: 'Delete “Glass City”?',
				message: 'Its 12 canvases go with it. This cannot be undone.',
				confirmLabel: 'Delete',
				danger: true,
			}),
		)

	return (
		<>
			<div className="flex flex-wrap items-center gap-2">
				<Menu
					trigger={
						<Button>
							Menu <ChevronDown />
						</Button>
					}
				>
					<Items />
				</Menu>
				<Button onClick={() => setPanelOpen(!isPanelOpen)}>Panel</Button>
				{isPanelOpen && (
					<FloatingPanel label="Notes" onClose={() => setPanelOpen(false)} className="right-6 bottom-6 w-72 p-5">
						People go on working beside it.
					</FloatingPanel>
				)}
				<Button onClick={() => setFullViewOpen(true)}>Full view</Button>
				{isFullViewOpen && (
					<FullView label="Sunset" onClose={() => setFullViewOpen(false)}>
						<img src={SUNSET} alt="" />
					</FullView>
				)}
				<Popover>
					<PopoverTrigger>
						<Button>Popover</Button>
					</PopoverTrigger>
					<PopoverContent className="grid gap-2">
						<span className="font-medium">Rename</span>
						<Input aria-label="Name" defaultValue="Glass city, wide" />
					</PopoverContent>
				</Popover>
				<Dialog>
					<DialogTrigger>
						<Button>Dialog</Button>
					</DialogTrigger>
					<DialogContent>
						<DialogTitle>Save as template</DialogTitle>
						<DialogDescription>Three nodes and their connections go into your macro library.</DialogDescription>
						<Input aria-label="Name" placeholder="Name of the template" />
						<DialogFooter>
							<DialogClose>
								<Button>Cancel</Button>
							</DialogClose>
							<DialogClose>
								<Button look="primary">Save</Button>
							</DialogClose>
						</DialogFooter>
					</DialogContent>
				</Dialog>
				<Button onClick={ask}>Confirm {answer !== undefined && `(${answer})`}</Button>
				<Tooltip text="The board is saved by itself">
					<Button>Tooltip</Button>
				</Tooltip>
			</div>
			<div className="flex flex-wrap gap-2">
				{(['info', 'success', 'warning', 'error'] as const).map((kind) => (
					<Button key={kind} look="quiet" onClick={() => toast(`A toast about ${kind}`, kind)}>
						Toast: {kind}
					</Button>
				))}
			</div>
			{/* biome-ignore lint/a11y/noStaticElementInteractions: stands for the canvas */}
			<div
				className="flex h-20 items-center justify-center rounded-lg border border-input border-dashed text-muted-foreground"
				onContextMenu={(event) => {
					// Keeps the browser's own context menu from opening as well.
					event.preventDefault()
					// A new object at each right click, so a click at the same spot still counts
					// as a change of state.
					setAt({ x: event.clientX, y: event.clientY })
				}}
			>
				Right click here
			</div>
			<ContextMenu label="Picture" at={at} onClose={() => setAt(undefined)}>
				<Items />
			</ContextMenu>
		</>
	)
}

/**
 * Stands in for a real action, so that a pick can be seen.
 */
const pick = () => toast('Picked')

/**
 * Covers the entry types side by side: with and without a shortcut, ticked and unticked, disabled,
 * dangerous, and nested in a submenu. The ticks are fixed, so picking `9:16` shows the toast but
 * doesn't move the tick.
 */
const Items = () => (
	<>
		<MenuLabel>Selection</MenuLabel>
		<MenuItem icon={<Group />} shortcut="Ctrl+G" onSelect={pick}>
			Wrap into Group
		</MenuItem>
		<MenuItem icon={<Frame />} shortcut="⇧+G" onSelect={pick}>
			Wrap into Frame
		</MenuItem>
		<MenuSeparator />
		<MenuLabel>Add node</MenuLabel>
		<MenuItem icon={<Type />} onSelect={pick}>
			Text
		</MenuItem>
		<MenuItem icon={<Image />} onSelect={pick}>
			Image
		</MenuItem>
		<SubMenu icon={<Video />} label="Video">
			<MenuItem checked onSelect={pick}>
				16:9
			</MenuItem>
			<MenuItem checked={false} onSelect={pick}>
				9:16
			</MenuItem>
		</SubMenu>
		<MenuItem icon={<Box />} disabled onSelect={pick}>
			3D model
		</MenuItem>
		<MenuSeparator />
		<MenuItem icon={<Trash2 />} danger shortcut="Del" onSelect={pick}>
			Delete
		</MenuItem>
	</>
)
