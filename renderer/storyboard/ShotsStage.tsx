/*
 * Puts the rail of chapters and scenes beside the pane with the shots. The picked scene is stored
 * on the node, so a pick in the rail changes the node and comes back through `shownScene`. Results
 * made in the pane become nodes of their own through `spawnBeside`.
 */
import { useMemo } from 'react'
import type { NodeData } from '#shared'
import { spawnResultNode } from '../canvas/workspace/actions/addNodes'
import { showToast } from '../canvas/workspace/feedback'
import { amendNode } from '../canvas/workspace/steps'
import { translateStored, useLocale } from '../core/locale'
import { takeResultShape } from '../nodes/generation/takeResultShape'
import { textsOf } from '../nodes/nodeFields'
import { BreakdownRail } from './BreakdownRail'
import { changeStoryNode } from './changeStoryNode'
import { scenesIn } from './chapters'
import type { StageProps } from './StoryboardBoard'
import { ShotsPane } from './shots/ShotsPane'
import { shownScene } from './shownScene'
import { useOutlineRows } from './useOutlineRows'
import { useScriptCharacters } from './useScriptCharacters'
import { useShownChapter } from './useShownChapter'

/** The shots of all scenes, or of the one that is picked, with what is made for them. */
export function ShotsStage({ node, storyboard }: StageProps) {
	const { records, roots, flat } = storyboard
	const chapter = useShownChapter(node, roots)
	const { sceneBreakdown } = useScriptCharacters()
	const activeScene = shownScene(node, records)
	const rows = useOutlineRows(storyboard, chapter.shown)
	// Wraps the `pick` of the chapter, so that changing the chapter also moves on to its first
	// scene. Otherwise the pane would still show a scene of the chapter before.
	const pickChapter = (index: number) => {
		// Picking the chapter that is already shown keeps the scene. A chapter without scenes
		// gives undefined, which the pane treats as all scenes.
		if (index !== chapter.shown) changeStoryNode(node.id, { activeScene: scenesIn(roots[index]!)[0] })
		chapter.pick(index)
	}
	// The names in the pool are translated and count from 1, so the memo depends on the language
	// as well as on the images.
	const images = node.data?.extractedRefImages
	const { t, locale } = useLocale()
	// biome-ignore lint/correctness/useExhaustiveDependencies: `t` follows the language
	const extractedPool = useMemo(
		() => textsOf(images).map((assetUrl, index) => ({ assetUrl, name: t('storyboard.scriptImage', { n: index + 1 }) })),
		[images, locale],
	)
	// Without records there is nothing to pick, so the rail is left out and the pane stands alone.
	return (
		<div className="flex h-full gap-3">
			{records.length > 0 && (
				<BreakdownRail
					records={rows.flatMap(({ record }) => record ?? [])}
					roots={roots}
					flat={flat}
					activeScene={activeScene}
					chapter={{ ...chapter, pick: pickChapter }}
					onPickScene={(id) => changeStoryNode(node.id, { activeScene: id })}
					onPickAll={() => changeStoryNode(node.id, { activeScene: undefined })}
				/>
			)}
			<ShotsPane
				activeScene={activeScene ?? 'all'}
				boardNodeId={node.id}
				sceneBreakdown={sceneBreakdown}
				onSpawnResultNode={spawnBeside}
				extractedPool={extractedPool}
			/>
		</div>
	)
}

/**
 * Stands outside the component, so that the pane gets the same function on each render.
 */
function spawnBeside(nodeId: string, type: string, data: NodeData, name?: string): void {
	const spawnedId = spawnResultNode(nodeId, type, data)
	// No node was made, so there is nothing to name and no success to report.
	if (!spawnedId) return
	amendNode(spawnedId, (node) => ({ ...node, name }))
	// Not awaited: the message appears without waiting for the shape.
	void takeResultShape(spawnedId)
	showToast(translateStored('shotsPane.sent'), 'success')
}
