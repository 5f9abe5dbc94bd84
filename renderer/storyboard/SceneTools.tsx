/*
 * Adds a blank shot at the end of a scene, or starts a new division of the scene with the user's
 * wishes. The wishes, the running flag and the error come from the division state kept under the
 * scene's id, not from this component, so they aren't lost when the card closes and unmounts these
 * controls.
 */
import { Plus } from 'lucide-react'
import { translateReason, useLocale } from '../core/locale'
import { FailureLine } from '../frame/windows/FailureLine'
import { Button, Input } from '../ui'
import { resegmentScene, setDivision, useDivision } from './resegmentScene'
import type { SceneRecord } from './sceneRecords'
import { changeShots } from './shotEdits'
import { insertBlankShotAfter } from './shotLists'

/** The controls below a scene's shots, which add a shot or have the scene divided into shots again. */
export function SceneTools({ record }: { record: SceneRecord }) {
	const { t, locale } = useLocale()
	// `wishes` needs the default, because React treats an input whose value is undefined as
	// uncontrolled.
	const { isRunning, error, wishes = '' } = useDivision(record.id)
	return (
		<div className="space-y-2">
			<div className="flex items-center gap-2">
				<Button onClick={() => changeShots(record.id, (shots) => insertBlankShotAfter(shots, shots.length - 1))}>
					<Plus />
					{t('breakdown.addShot')}
				</Button>
				<Input
					aria-label={t('breakdown.wishes')}
					placeholder={t('breakdown.wishes')}
					value={wishes}
					onChange={({ target }) => setDivision(record.id, { wishes: target.value })}
					className="min-w-0 flex-1"
				/>
				<Button busy={isRunning} onClick={() => void resegmentScene(record, wishes)}>
					{t(isRunning ? 'breakdown.segmenting' : 'breakdown.resegment')}
				</Button>
			</div>
			{error && (
				<FailureLine boxed text={t('breakdown.resegmentFailed', { reason: translateReason(error, locale) })}>
					{error}
				</FailureLine>
			)}
		</div>
	)
}
