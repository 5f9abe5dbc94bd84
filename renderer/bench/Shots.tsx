/*
 * Draws the storyboard's shot list with invented shots, so it can be filled to a chosen length
 * without a project. `Shots` calls `shotAt` for each index from 0 to `count` - 1, and the scene,
 * id and pictures of a shot follow from that index alone. The list's callbacks do nothing.
 */
import { blankShot, frameKey } from '#shared'
import type { DecoratedShot } from '../storyboard/production/decorateShots'
import { SceneShotList } from '../storyboard/shots/SceneShotList'

const SHOTS_A_SCENE = 6
const PICTURES = 300
const NONE = {}
const nothing = () => {}
const actions = {
	pickPart: nothing,
	openFrame: nothing,
	addImage: nothing,
	removeImage: nothing,
	toggleReference: nothing,
	sendToCanvas: nothing,
}

/** A shot with a film and three pictures. */
function shotAt(index: number): DecoratedShot {
	const scene = `S${Math.floor(index / SHOTS_A_SCENE)}`
	const id = `EP01-${scene}-${index}`
	// The numbers wrap after 300 files: shot 99 ends at 299.jpg, and shot 100 starts again at
	// 0.jpg.
	const pictures = [0, 1, 2].map((slot) => [frameKey(id, slot), `/media/${(index * 3 + slot) % PICTURES}.jpg`])
	// Slot -1 holds the film, beside the pictures in slots 0 to 2.
	const frames = Object.fromEntries([...pictures, [frameKey(id, -1), '/media/film.mp4']])
	const parsed = { ...blankShot(), lens: '35mm' }
	const facts = { parsed, runtime: '0:05', durationSec: 5 }
	const desc = 'A courier walks toward the city, her coat heavy with rain; behind her the lamps go out one by one.'
	return { ...facts, id, scene, frames, desc, chars: ['Lin', 'Chen'], status: 'filmed' } as DecoratedShot
}

/** The shots of a storyboard, as its stage `shots` lists them. */
export function Shots({ count }: { count: number }) {
	return (
		<div className="flex h-screen flex-col p-4">
			<SceneShotList
				shots={Array.from({ length: count }, (_, index) => shotAt(index))}
				ratio="9:16"
				activeScene="all"
				sceneBreakdown={[]}
				characterColors={new Map()}
				extraSlots={NONE}
				refSelByShot={NONE}
				refCap={null}
				actions={actions}
			/>
		</div>
	)
}
