import { useEffect } from 'react'
import type { ShotRecord } from '#shared'
import { FILM_SLOT } from '#shared'
import { useView } from '../../canvas/store'
import { showToast } from '../../canvas/workspace/feedback'
import { translateStored } from '../../core/locale'
import { changeStoryNode } from '../changeStoryNode'
import type { SelectedPart } from './SceneShotList'

/** Opens the part of a shot that the user asks for elsewhere, such as in the job records, once the shots are read. */
export function useSoughtShot(
	nodeId: string,
	shots: readonly Pick<ShotRecord, 'id' | 'scene'>[],
	pickPart: (part: SelectedPart | undefined) => void,
): void {
	const sought = useView(({ soughtShot }) => (soughtShot?.nodeId === nodeId ? soughtShot : undefined))
	useEffect(() => {
		if (!sought || shots.length === 0) return
		useView.setState({ soughtShot: undefined })
		const { shotId, imgIdx } = sought
		const shot = shots.find(({ id }) => id === shotId)
		if (shot) {
			changeStoryNode(nodeId, { activeScene: shot.scene })
			pickPart({ shotId, kind: imgIdx === undefined ? 'video' : 'image', imgIdx: imgIdx ?? FILM_SLOT })
		} else {
			pickPart(undefined)
			showToast(translateStored('shotsPane.shotGone'), 'warning')
		}
	}, [sought, shots, nodeId, pickPart])
}
