/*
 * Shows the sound that a node holds as a player card with the run notice below it, or hands the
 * node to the body without results while it has no audio address. The subtitle is voice and speed
 * for speech and the file name otherwise.
 */
import { AudioLines } from 'lucide-react'
import { nodeDisplayName } from '#shared'
import type { NodeBodyProps } from '../../contributions/nodeUi'
import { useLocale } from '../../core/locale'
import { BodyWithoutResults, RunNotice } from '../bodies/RunStates'
import { isRunning, retryRun } from '../generation/runs'
import { textOf } from '../nodeFields'
import { AudioPlayerCard } from './AudioPlayerCard'
import { showsSpeech, spokenOf } from './speech'

export function AudioNodeBody({ node }: NodeBodyProps) {
	const { t } = useLocale()
	const { audioUrl, audioName, prompt } = node.data ?? {}
	const url = textOf(audioUrl)
	if (!url) return <BodyWithoutResults node={node} icon={<AudioLines />} />
	// Stored speech comes first here, so a new choice for the next speech doesn't change the
	// subtitle of the present one.
	const { voice, speed } = spokenOf(node)
	const isSpoken = showsSpeech(node)
	return (
		<>
			<AudioPlayerCard
				url={url}
				title={nodeDisplayName(node)}
				subtitle={isSpoken ? `${t(voice.name)} · ${speed}` : textOf(audioName)}
				isBusy={isRunning(node)}
				onRegenerate={isSpoken && textOf(prompt) ? () => void retryRun(node.id) : undefined}
			/>
			<RunNotice node={node} />
		</>
	)
}
