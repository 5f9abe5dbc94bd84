/*
 * Lays out samples of the buttons in their looks, sizes and states, followed by a small toolbar.
 * Only the Select and Hand buttons have a click handler: they write the chosen tool into the
 * state, and their `pressed` is worked out from it. The other samples fix their state in the
 * markup, so a busy or disabled one stays that way.
 */
import { ArrowUp, Hand, MousePointer2, Plus, Redo2, RotateCw, Trash2, Undo2 } from 'lucide-react'
import { useState } from 'react'
import { Button, IconButton, Kbd, Spinner, ToolbarDivider } from '..'

export function Buttons() {
	// One value for both tool buttons, so pressing one releases the other. Its type is a plain
	// string: a misspelt name would compile and leave both buttons unpressed.
	const [tool, setTool] = useState('select')
	return (
		<>
			<div className="flex flex-wrap items-center gap-2">
				<Button look="primary">Test connection</Button>
				<Button>Pull models</Button>
				<Button look="quiet">Skip</Button>
				<Button look="danger">Delete</Button>
			</div>
			<div className="flex flex-wrap items-center gap-2">
				<Button look="primary" busy>
					Waiting for approval…
				</Button>
				<Button busy>Pulling</Button>
				<Button look="primary" disabled>
					Continue
				</Button>
				<Button disabled>Cancel</Button>
			</div>
			<div className="flex flex-wrap items-center gap-2">
				<Button size="sm">
					<RotateCw /> Retry
				</Button>
				<Button>
					<Plus /> Add custom
				</Button>
				<Button look="primary" size="lg">
					Get started
				</Button>
				<Spinner label="Loading" />
				<Kbd>Ctrl</Kbd>
				<Kbd>K</Kbd>
			</div>
			<div className="surface-floating flex w-fit items-center gap-0.5 rounded-xl p-1.5">
				<IconButton label="Select" shortcut="V" pressed={tool === 'select'} onClick={() => setTool('select')}>
					<MousePointer2 />
				</IconButton>
				<IconButton label="Hand" shortcut="Space" pressed={tool === 'hand'} onClick={() => setTool('hand')}>
					<Hand />
				</IconButton>
				<ToolbarDivider />
				<IconButton label="Undo" shortcut="Ctrl+Z">
					<Undo2 />
				</IconButton>
				<IconButton label="Redo" shortcut="Ctrl+Y" disabled>
					<Redo2 />
				</IconButton>
				<IconButton label="Delete" busy>
					<Trash2 />
				</IconButton>
				<IconButton label="Generate" shortcut="Ctrl+Enter" look="primary" size="lg">
					<ArrowUp />
				</IconButton>
			</div>
		</>
	)
}
