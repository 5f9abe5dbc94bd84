/*
 * Puts a prompt field, a generate button and the failure notice into one node body. The button
 * draws on two sources: the job input built from the node and the canvas, and the text from the
 * prompt field. The button and the successor's retry share `generate`, so both take the draft
 * before they start the run.
 */
import { buildJobInput } from '#vendors'
import { useCanvas, useView } from '../../canvas/store'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { Button, keepFocus } from '../../ui'
import { KeepEvents } from '../bodies/KeepEvents'
import { NodeFailure } from '../bodies/NodeFailure'
import { PromptArea, usePromptText } from '../bodies/PromptArea'
import { SuccessorButton } from '../bodies/SuccessorButton'
import { isRunning, retryRun } from '../generation/runs'
import { useSuccessor } from '../generation/successor'
import { wishOf } from '../jobs/enqueueOrder'
import { takeDraft } from '../overlay/promptState'
import { SongNote } from './SongNote'
import { useIsTimed } from './useIsTimed'

/** Makes songs from a prompt. Each song becomes a new sound node beside this one. */
export function MusicNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	// `getState()` reads the canvas once per render and doesn't subscribe to it, so a change
	// elsewhere on the canvas doesn't update these values by this line alone.
	const { prompt, durationSec } = buildJobInput('music_gen', wishOf(node, useCanvas.getState()))
	const isTimed = useIsTimed(node, 'text-to-music')
	const isBusy = isRunning(node)
	const successor = useSuccessor(node)
	// The prompt bar has a button that does the same, so this one is less prominent while the bar is open.
	const isBarOpen = useView((view) => view.focusedNodeId === node.id)
	// Trimmed, so a text of only spaces counts as empty. The button is disabled only if the job's
	// prompt is empty as well.
	const written = usePromptText(node).trim()
	const generate = () => {
		// `retryRun` gets just the node's id and no text, so the draft has to be taken before it
		// is called.
		takeDraft(node.id)
		void retryRun(node.id)
	}
	return (
		<KeepEvents className="flex h-full flex-col gap-2">
			<PromptArea node={node} placeholder={t('music.placeholder')} />
			<div className="flex items-center justify-between gap-2">
				<Button
					look={isBarOpen ? 'outline' : 'primary'}
					busy={isBusy}
					disabled={!prompt && !written}
					onMouseDown={keepFocus}
					onClick={generate}
				>
					{t(isBusy ? 'canvas.generating' : 'canvas.generateMusic')}
				</Button>
				{!isBarOpen && <SongNote node={node} className="px-0" />}
				{isTimed && <span className="text-muted-foreground text-xs tabular-nums">{durationSec}s</span>}
			</div>
			<NodeFailure
				node={node}
				way={
					successor && (
						<SuccessorButton
							node={node}
							successor={successor}
							retry={generate}
							size="sm"
							className="mt-1.5 max-w-full"
						/>
					)
				}
				className="max-h-1/2 shrink-0 overflow-y-auto"
			/>
		</KeepEvents>
	)
}
