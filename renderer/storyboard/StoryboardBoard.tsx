/*
 * Renders a script node's storyboard as a header above a row of tabs, either inside the node or in
 * a dialog. The open tab is kept in the node's data: a click on a tab, the button for unread
 * scenes and a sought shot write it through `changeStoryNode`, and the next render reads it back
 * to choose the panel. Whether the dialog is open is local state instead. `Stages` reads the
 * storyboard for its own header and hands the same object to the panel of the open stage.
 */
import { Maximize2, Minimize2 } from 'lucide-react'
import { type ComponentType, useEffect, useState } from 'react'
import { type CanvasNode, isUnread, nodeDisplayName } from '#shared'
import { useView } from '../canvas/store'
import type { NodeBodyProps } from '../contributions/nodeUi'
import { type TextKey, useLocale } from '../core/locale'
import { KeepEvents } from '../nodes/bodies/KeepEvents'
import { isRunning, useRunProgress } from '../nodes/generation/runs'
import { StyleTag, styleNameOf } from '../nodes/styles/StyleChip'
import { Button, Dialog, DialogContent, DialogTitle, IconButton, Progress, Tab, TabList, TabPanel, Tabs } from '../ui'
import { BreakdownStage } from './BreakdownStage'
import { changeStoryNode } from './changeStoryNode'
import { AssetsPane } from './entities/AssetsPane'
import { LoadError } from './LoadError'
import { ScriptParsePanel } from './ScriptParsePanel'
import { ShotsStage } from './ShotsStage'
import { useStoryMaterial } from './storyMaterial'
import { ToScriptButton } from './ToScriptButton'
import { type Storyboard, useStoryboard } from './useStoryboard'

export interface StageProps {
	node: CanvasNode
	storyboard: Storyboard
}

/**
 * These keys are stored in the node's data as `stage`. A node that holds a key missing from this
 * list opens at the first stage.
 */
type StageKey = 'script' | 'breakdown' | 'assets' | 'shots'

/**
 * The order here is the order of the tabs, and the first entry doubles as the fallback, so moving
 * entries also changes where a new node opens.
 */
export const STORYBOARD_STAGES: { key: StageKey; label: TextKey; Content: ComponentType<StageProps> }[] = [
	{ key: 'script', label: 'scriptNode.stage.script', Content: ScriptParsePanel },
	{ key: 'breakdown', label: 'scriptNode.stage.breakdown', Content: BreakdownStage },
	{
		key: 'assets',
		label: 'scriptNode.stage.assets',
		// Adapts `AssetsPane`, which takes scenes and an action for its empty state instead of
		// `StageProps`.
		Content: ({ node, storyboard: { scenesByHand } }) => (
			<AssetsPane scenes={scenesByHand} emptyAction={<ToScriptButton nodeId={node.id} />} />
		),
	},
	{ key: 'shots', label: 'scriptNode.stage.shots', Content: ShotsStage },
]

/** The storyboard with its stages, from the screenplay to the shots. It is shown in the node or in a large dialog. */
export default function StoryboardBoard({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const [isFullscreen, setFullscreen] = useState(false)
	// This return has to stay below both hooks, because React needs the same hooks in the same
	// order on each render. One `Stages` is mounted at a time. Toggling mounts another one, which
	// opens at the same stage because the stage lives in the node's data.
	if (!isFullscreen) return <Stages node={node} isFullscreen={false} onToggleFullscreen={() => setFullscreen(true)} />
	// Ignores the value that `onOpenChange` passes. The dialog is rendered just while it is open,
	// so a change can only mean closing.
	const leave = () => setFullscreen(false)
	return (
		<>
			<p className="grid h-full place-items-center text-center text-muted-foreground">{t('scriptNode.isFullscreen')}</p>
			<Dialog open onOpenChange={leave}>
				<DialogContent
					showCloseButton={false}
					aria-describedby={undefined}
					className="h-[86vh] w-[min(1200px,94vw)] max-w-none overflow-hidden sm:max-w-none"
				>
					<DialogTitle className="sr-only">{nodeDisplayName(node)}</DialogTitle>
					<Stages node={node} isFullscreen onToggleFullscreen={leave} />
				</DialogContent>
			</Dialog>
		</>
	)
}

interface StagesProps {
	node: CanvasNode
	isFullscreen: boolean
	onToggleFullscreen(): void
}

function Stages({ node, isFullscreen, onToggleFullscreen }: StagesProps) {
	const { t } = useLocale()
	const storyboard = useStoryboard()
	const progress = useRunProgress(node.id)
	const { style } = useStoryMaterial()
	// `scenes` may be undefined. It then counts as empty, which gives 0 unread scenes and hides
	// their button.
	const { records, scenes = [], error, reload } = storyboard
	const unread = scenes.filter(isUnread).length
	// Two records with 3 and 5 shots give 8 here, and the summary then names 2 scenes and 8 shots.
	const shots = records.reduce((sum, record) => sum + record.shots.length, 0)
	const isShotSought = useView(({ soughtShot }) => soughtShot?.nodeId === node.id)
	// Opens the shots stage when a shot of this node is sought. The current stage is not a
	// dependency, so the user can still switch to another tab while the shot stays sought.
	useEffect(() => {
		if (isShotSought) changeStoryNode(node.id, { stage: 'shots' })
	}, [isShotSought, node.id])
	// Covers a node without data and a stage key that is not in the list.
	const stage = STORYBOARD_STAGES.find(({ key }) => key === node.data?.stage) ?? STORYBOARD_STAGES[0]!
	return (
		<div className="flex h-full flex-col gap-2.5 text-sm">
			<div className="flex items-center gap-2">
				<div className="min-w-0 flex-1 truncate font-semibold">
					{t('scriptNode.summary', { scenes: records.length, shots })}
				</div>
				{style && (
					<div
						data-tooltip={t('scriptNode.style', { name: styleNameOf(style) })}
						className="flex max-w-44 items-center gap-1.5 pl-1 text-muted-foreground text-xs"
					>
						<StyleTag style={style} />
					</div>
				)}
				<KeepEvents className="flex items-center gap-2">
					{unread > 0 && (
						<Button
							size="sm"
							look="quiet"
							className="text-warning-ink"
							data-tooltip={t('parsePanel.unread', { count: unread })}
							onClick={() => changeStoryNode(node.id, { stage: 'script' })}
						>
							{t('scriptNode.unread', { count: unread })}
						</Button>
					)}
					<IconButton
						size="sm"
						label={t(isFullscreen ? 'scriptNode.exitFullscreen' : 'scriptNode.fullscreen')}
						shortcut={isFullscreen ? 'Esc' : undefined}
						onClick={onToggleFullscreen}
					>
						{isFullscreen ? <Minimize2 /> : <Maximize2 />}
					</IconButton>
				</KeepEvents>
			</div>
			{isRunning(node) && <Progress label={t('parsePanel.progress')} value={progress || undefined} />}
			<KeepEvents className="flex min-h-0 flex-1 flex-col">
				<Tabs
					value={stage.key}
					onChange={(key) => changeStoryNode(node.id, { stage: key })}
					className="flex min-h-0 flex-1 flex-col gap-2.5"
				>
					<TabList>
						{STORYBOARD_STAGES.map(({ key, label }) => (
							<Tab key={key} value={key}>
								{t(label)}
							</Tab>
						))}
					</TabList>
					{error && <LoadError message={error.message} onRetry={reload} />}
					<TabPanel value={stage.key} className="min-h-0 flex-1">
						<stage.Content node={node} storyboard={storyboard} />
					</TabPanel>
				</Tabs>
			</KeepEvents>
		</div>
	)
}
