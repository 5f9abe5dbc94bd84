import { Download } from 'lucide-react'
import { nodeDisplayName } from '#shared'
import { useCanvas } from '../../canvas/store'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useSaving } from '../../nodes/assets/SaveButton'
import { Button } from '../../ui'
import { frameSlots } from '../frameSlots'
import type { DecoratedShot } from '../production/decorateShots'

/** In the order of the story, which any list of files keeps: "03 The harbour", and "03-2 The harbour" for a second one. */
function filesOfPictures(shots: readonly DecoratedShot[]) {
	const digits = Math.max(2, String(shots.length).length)
	return shots.flatMap(({ id, name, place, frames }, at) =>
		frameSlots(id, frames).flatMap(({ index, fileId }) => {
			const number = String(at + 1).padStart(digits, '0') + (index > 0 ? `-${index + 1}` : '')
			return fileId ? { assetUrl: fileId, name: `${number} ${name || place}`.trim() } : []
		}),
	)
}

/** Copies the pictures of all shots into a folder, called after the storyboard. */
export function SavePictures({ shots, boardNodeId }: { shots: readonly DecoratedShot[]; boardNodeId: string }) {
	const { t } = useLocale()
	const files = filesOfPictures(shots)
	const saving = useSaving((title) => {
		const board = useCanvas.getState().nodes.find(({ id }) => id === boardNodeId)
		return ipcClient.video.saveFolder.invoke({ files, name: board ? nodeDisplayName(board) : '', title })
	})
	if (files.length === 0) return null
	return (
		<Button size="sm" look="quiet" data-tooltip={t('shotsPane.savePicturesHint', { count: files.length })} {...saving}>
			{!saving.busy && <Download aria-hidden />}
			{t('shotsPane.savePictures')}
		</Button>
	)
}
