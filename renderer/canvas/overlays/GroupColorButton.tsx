import { Palette } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { IconButton, Popover, PopoverClose, PopoverContent, PopoverTrigger } from '../../ui'
import { useCallbacks } from '../view/CallbacksContext'

const GROUP_BG_COLORS: [label: string, color?: string][] = [
	['Default'],
	['Red', '#ef4444'],
	['Orange', '#f97316'],
	['Yellow', '#eab308'],
	['Green', '#22c55e'],
	['Cyan', '#06b6d4'],
	['Blue', '#3b82f6'],
	['Purple', '#8b5cf6'],
	['Gray', '#6b7280'],
]

export function GroupColorButton({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const pick = (color?: string) => {
		const { bgColor: _before, ...data } = node.data ?? {}
		onUpdateNode(node.id, { data: color ? { ...data, bgColor: color } : data })
	}
	return (
		<Popover>
			<PopoverTrigger asChild>
				<IconButton label="Set group background color">
					<Palette />
				</IconButton>
			</PopoverTrigger>
			<PopoverContent className="grid w-auto grid-cols-3 gap-1 p-2">
				{GROUP_BG_COLORS.map(([label, color]) => (
					<PopoverClose key={label} asChild>
						<button
							type="button"
							title={label}
							onClick={() => pick(color)}
							className="flex w-16 flex-col items-center gap-1 rounded-md p-2 text-xs hover:bg-accent"
						>
							<span className="size-4 rounded-full border" style={{ backgroundColor: color ?? 'transparent' }} />
							{label}
						</button>
					</PopoverClose>
				))}
			</PopoverContent>
		</Popover>
	)
}
