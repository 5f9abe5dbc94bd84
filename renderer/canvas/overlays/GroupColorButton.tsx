/*
 * Offers a palette for the background of a group or frame and stores the choice as `bgColor` in
 * the node's data. A click on a swatch runs `pick`, which hands the new data to `onUpdateNode`,
 * and closes the popover. The component keeps no state of its own.
 */
import { Palette } from 'lucide-react'
import type { CanvasNode } from '#shared'
import { type TextKey, useLocale } from '../../core/locale'
import { IconButton, Popover, PopoverClose, PopoverContent, PopoverTrigger } from '../../ui'
import { useCallbacks } from '../view/CallbacksContext'

/**
 * The entry without a colour is the default: picking it removes the stored colour.
 */
const GROUP_BG_COLORS: [label: TextKey, color?: string][] = [
	['groupToolbar.color.default'],
	['groupToolbar.color.red', '#ef4444'],
	['groupToolbar.color.orange', '#f97316'],
	['groupToolbar.color.yellow', '#eab308'],
	['groupToolbar.color.green', '#22c55e'],
	['groupToolbar.color.cyan', '#06b6d4'],
	['groupToolbar.color.blue', '#3b82f6'],
	['groupToolbar.color.purple', '#8b5cf6'],
	['groupToolbar.color.gray', '#6b7280'],
]

/** Makes the colour of a frame transparent. Groups need no such value, because their style sheet does that. */
const FRAME_ALPHA = '38'

export function GroupColorButton({ node }: { node: CanvasNode }) {
	const { onUpdateNode } = useCallbacks()
	const { t } = useLocale()
	// A red frame stores `#ef444438`, a red group `#ef4444`. The swatches show the colour without
	// the alpha.
	const alpha = node.type === 'frame' ? FRAME_ALPHA : ''
	const pick = (color?: string) => {
		// Takes the old colour out, so that the default leaves no `bgColor` key behind. The other
		// fields of the data are passed on unchanged, and a node without data starts from an empty
		// object.
		const { bgColor: _before, ...data } = node.data ?? {}
		onUpdateNode(node.id, { data: color ? { ...data, bgColor: color + alpha } : data })
	}
	return (
		<Popover>
			<PopoverTrigger>
				<IconButton label={t('groupToolbar.color.title')}>
					<Palette />
				</IconButton>
			</PopoverTrigger>
			<PopoverContent className="grid w-auto grid-cols-3 gap-1 p-2">
				{GROUP_BG_COLORS.map(([label, color]) => (
					<PopoverClose key={label} asChild>
						<button
							type="button"
							title={t(label)}
							onClick={() => pick(color)}
							className="flex w-16 flex-col items-center gap-1 rounded-md p-2 text-xs hover:bg-accent"
						>
							<span className="size-4 rounded-full border" style={{ backgroundColor: color ?? 'transparent' }} />
							{t(label)}
						</button>
					</PopoverClose>
				))}
			</PopoverContent>
		</Popover>
	)
}
