import { Frame } from 'lucide-react'
import type { ReactNode } from 'react'
import { type Choices, choicesBeside, type OutputPresets } from '#vendors'
import { type TextKey, useLocale } from '../../core/locale'
import type { ButtonProps } from '../../ui'
import { ChoicePopover, ChoiceSection } from './ChoicePopover'
import { LengthSection } from './LengthSection'
import { RatioFrame } from './RatioFrame'
import { useOutputWords } from './useOutputWords'

const TITLES = {
	aspectRatio: 'node.overlay.video.section.aspect',
	resolution: 'node.overlay.video.section.resolution',
	durationSec: 'node.overlay.video.section.duration',
	audio: 'node.overlay.video.section.audio',
	imageCount: 'node.overlay.image.section.count',
} as const satisfies Record<keyof OutputPresets, TextKey>

/** With more lengths than this, a slider replaces the buttons. */
const MOST_CHIPS = 8

interface OutputChoicesProps {
	/** All values that the model offers. */
	choices: Choices
	/** The present values. */
	presets: Partial<OutputPresets>
	onChange(change: Partial<OutputPresets>): void
	look?: ButtonProps['look']
	/** Moves the focus back to the prompt. */
	onDone?(): void
}

/** A button that sums up the output settings of a picture or film. It opens a popover to change them. */
export function OutputChoices({ choices: all, presets, onChange, look, onDone }: OutputChoicesProps) {
	const { t } = useLocale()
	const { wordOf, inShort } = useOutputWords()
	const choices = choicesBeside(presets, all)

	const section = <Name extends keyof OutputPresets>(
		name: Name,
		show: (value: OutputPresets[Name]) => ReactNode = wordOf[name] as (value: OutputPresets[Name]) => string,
	) => {
		const values = choices[name] as readonly OutputPresets[Name][]
		// One value alone is no choice.
		if (values.length < 2) return null
		return (
			<ChoiceSection
				title={t(TITLES[name as keyof OutputPresets])}
				values={values}
				current={presets[name]}
				show={show}
				onPick={(value) => onChange({ [name]: value })}
			/>
		)
	}
	const label = inShort(presets)
	if (!label) return null
	return (
		<ChoicePopover icon={<Frame />} label={label} look={look} onDone={onDone}>
			{section('aspectRatio', (ratio) => (
				<>
					<RatioFrame ratio={ratio} />
					{wordOf.aspectRatio(ratio)}
				</>
			))}
			{section('resolution')}
			{choices.durationSec.length > MOST_CHIPS ? (
				<LengthSection
					title={t(TITLES.durationSec)}
					lengths={choices.durationSec}
					current={presets.durationSec}
					onPick={(durationSec) => onChange({ durationSec })}
				/>
			) : (
				section('durationSec')
			)}
			{section('audio')}
			{section('imageCount')}
		</ChoicePopover>
	)
}
