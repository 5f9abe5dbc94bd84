import { Minus, Plus } from 'lucide-react'
import { useLocale } from '../../app/locale'
import { Button, IconButton, Tooltip } from '../../ui'
import { useCamera, useCanvas, zoomTo } from '../store'

const STEP = 0.1

/** They work with the pan tool only. */
export function ZoomButtons() {
	const { t } = useLocale()
	const zoom = useCamera((view) => view.zoom)
	const isOff = useCanvas((canvas) => canvas.toolMode !== 'pan')
	const offLabel = isOff && t('toolbar.zoom.disabled.tooltip')
	return (
		<>
			<IconButton label={offLabel || t('toolbar.zoomOut.tooltip')} disabled={isOff} onClick={() => zoomTo(zoom - STEP)}>
				<Minus />
			</IconButton>
			<Tooltip text={offLabel || t('toolbar.zoom.reset.tooltip')}>
				<Button
					look="quiet"
					disabled={isOff}
					className="w-12 px-0 text-muted-foreground tabular-nums"
					onClick={() => zoomTo(1)}
				>
					{Math.round(zoom * 100)}%
				</Button>
			</Tooltip>
			<IconButton label={offLabel || t('toolbar.zoomIn.tooltip')} disabled={isOff} onClick={() => zoomTo(zoom + STEP)}>
				<Plus />
			</IconButton>
		</>
	)
}
