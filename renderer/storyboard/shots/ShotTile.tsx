import type { ReactNode } from 'react'
import { tileStyle } from '../ratio'

interface ShotTileProps {
	label: string
	title: string
	ratio: string
	isSelected: boolean
	isBusy?: boolean
	onPick(): void
	onOpen(): void
	/** The picture lies below the button that covers the tile. */
	picture: ReactNode
	/** Further controls, which lie above the button that covers the tile. */
	children?: ReactNode
}

/** The width of an upright tile, in pixels. */
export const TILE_WIDTH = 72

/** One slot of a shot. A click opens it in the drawer. A double click or Shift+Enter opens the detail dialog. */
export function ShotTile(props: ShotTileProps) {
	const { label, title, ratio, isSelected, isBusy, onPick, onOpen, picture, children } = props
	return (
		<div
			data-selected={isSelected || undefined}
			style={tileStyle(ratio, TILE_WIDTH)}
			className="relative shrink-0 overflow-hidden rounded-md bg-muted text-muted-foreground outline-primary outline-offset-1 data-selected:outline-2"
		>
			{picture}
			{isBusy && <div className="absolute inset-x-0 top-0 h-0.5 animate-pulse bg-primary" />}
			<button
				type="button"
				aria-label={label}
				aria-pressed={isSelected}
				data-tooltip={title}
				data-tooltip-keys="Shift+Enter"
				aria-keyshortcuts="Shift+Enter"
				onClick={onPick}
				onDoubleClick={onOpen}
				onKeyDown={(event) => {
					if (event.key !== 'Enter' || !event.shiftKey) return
					event.preventDefault()
					onOpen()
				}}
				className="absolute inset-0 rounded-md focus-visible:-outline-offset-2"
			/>
			{children}
		</div>
	)
}

/** The look of a label on a picture. The label can be read on any colour. */
export const onPictureClass = 'rounded-xs bg-black/60 px-1 text-white text-xs leading-4'
export const tileLabelClass = `pointer-events-none absolute bottom-1 left-1 ${onPictureClass}`
