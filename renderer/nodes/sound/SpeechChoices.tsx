/*
 * Offers voice, speed and, for a timed node, length in one popover. The present values are read
 * from the node through `speechOf`, and a pick is written back to it, so the component keeps no
 * copy of its own.
 */
import { Layers } from 'lucide-react'
import { changeNodeData } from '../../canvas/workspace/actions/changeBoard'
import { useLocale } from '../../core/locale'
import type { ChoicesProps } from '../kinds/nodeKind'
import { ChoicePopover, ChoiceSection } from '../overlay/ChoicePopover'
import { AUDIO_DURATIONS, AUDIO_SPEEDS, AUDIO_VOICES, type Speech, speechOf } from './speech'
import { useIsTimed } from './useIsTimed'

/** The voice, speed and length of the next speech. Each choice is stored at once. */
export function SpeechChoices({ node, onDone }: ChoicesProps) {
	const { t } = useLocale()
	const isTimed = useIsTimed(node, 'text-to-speech')
	const speech = speechOf(node)

	// Used for the popover and for the stored `presetLabel`, so both read alike. If the node isn't
	// timed, the last entry is `false` and the filter drops it, which leaves no trailing dot.
	const toLabel = ({ voice, speed, durationSec }: Speech) =>
		[t(voice.name), speed, isTimed && `${durationSec}s`].filter(Boolean).join(' · ')
	const choose = (change: Partial<Speech>) => {
		// Starts from the whole present speech, so picking a speed stores the voice with it.
		const chosen = { ...speech, ...change }
		// The voice is stored by its `label`, not by its translated name. An untimed node passes
		// no `audioDuration` at all.
		changeNodeData(node.id, {
			voice: chosen.voice.label,
			speed: chosen.speed,
			...(isTimed && { audioDuration: chosen.durationSec }),
			presetLabel: toLabel(chosen),
		})
	}
	return (
		<ChoicePopover icon={<Layers />} label={toLabel(speech)} onDone={onDone}>
			<ChoiceSection
				title={t('audio.layers.voice')}
				values={AUDIO_VOICES}
				current={speech.voice}
				show={(voice) => t(voice.name)}
				onPick={(voice) => choose({ voice })}
			/>
			<ChoiceSection
				title={t('audio.layers.speed')}
				values={AUDIO_SPEEDS}
				current={speech.speed}
				show={(speed) => speed}
				onPick={(speed) => choose({ speed })}
			/>
			{isTimed && (
				<ChoiceSection
					title={t('audio.layers.duration')}
					values={AUDIO_DURATIONS}
					current={speech.durationSec}
					show={(seconds) => `${seconds}s`}
					onPick={(durationSec) => choose({ durationSec })}
				/>
			)}
		</ChoicePopover>
	)
}
