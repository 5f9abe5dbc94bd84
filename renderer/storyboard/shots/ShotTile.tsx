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
	/** Lies under the press of the tile. */
	picture: ReactNode
	/** Its own controls. */
	children?: ReactNode
}

/** Of an upright tile, in pixels. */
export const TILE_WIDTH = 72

/** One place of a shot: a click works at it, a double click or Shift with Enter shows it large. */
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

/** Stands on a picture, whatever colours that has. */
export const onPictureClass = 'rounded-xs bg-black/60 px-1 text-white text-xs leading-4'
export const tileLabelClass = `pointer-events-none absolute bottom-1 left-1 ${onPictureClass}`
