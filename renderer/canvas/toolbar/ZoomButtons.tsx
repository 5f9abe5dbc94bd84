/*
 * Draws the zoom out, reset and zoom in buttons as a fragment, so that they line up directly in
 * the toolbar's row. One flag from the tool mode disables all three, and the same reason then
 * explains it on each of them. The clicks run the shared commands, and the middle button shows the
 * camera's zoom.
 */
import { Minus, Plus } from 'lucide-react'
import { useLocale } from '../../core/locale'
import { Button, IconButton, Tooltip } from '../../ui'
import { useCamera, useCanvas } from '../store'
import { useKeyOf } from '../workspace/commandKeys'
import { COMMANDS } from '../workspace/commands'

/** The zoom buttons work with the pan tool only. */
export function ZoomButtons() {
	const { t } = useLocale()
	// Only the zoom is selected, so panning doesn't draw the buttons again. It is a factor, shown
	// as a rounded percentage: 0.333 becomes 33%.
	const zoom = useCamera((view) => view.zoom)
	const isOff = useCanvas((canvas) => canvas.toolMode !== 'pan')
	// Undefined while the buttons work, which lets the reset tooltip fall back to its usual text
	// with the key.
	const reason = isOff ? t('toolbar.zoom.disabled.tooltip') : undefined
	const keys = { out: useKeyOf('ZOOM_OUT'), in: useKeyOf('ZOOM_IN'), reset: useKeyOf('RESET_ZOOM') }
	return (
		<>
			<IconButton
				label={t('toolbar.zoomOut.tooltip', { key: keys.out })}
				reason={reason}
				disabled={isOff}
				onClick={COMMANDS.ZOOM_OUT.run}
			>
				<Minus />
			</IconButton>
			<Tooltip text={reason ?? t('toolbar.zoom.reset.tooltip', { key: keys.reset })}>
				<Button
					look="quiet"
					disabled={isOff}
					className="w-12 px-0 text-muted-foreground tabular-nums"
					onClick={COMMANDS.RESET_ZOOM.run}
				>
					{Math.round(zoom * 100)}%
				</Button>
			</Tooltip>
			<IconButton
				label={t('toolbar.zoomIn.tooltip', { key: keys.in })}
				reason={reason}
				disabled={isOff}
				onClick={COMMANDS.ZOOM_IN.run}
			>
				<Plus />
			</IconButton>
		</>
	)
}
