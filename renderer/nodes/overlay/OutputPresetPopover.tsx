import { Frame } from 'lucide-react'
import type { ReactNode } from 'react'
import { givenOf, type OutputPresets } from '#vendors'
import { type TextKey, useLocale } from '../../core/locale'
import { outputOf } from '../jobs/outputOf'
import type { ChoicesProps } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { ChoicePopover, ChoiceSection } from './ChoicePopover'
import { LengthSection } from './LengthSection'
import { changePresets } from './outputPresets'
import { RatioFrame } from './RatioFrame'
import { useOutputWords } from './useOutputWords'

const TITLES = {
	aspectRatio: 'node.overlay.video.section.aspect',
	resolution: 'node.overlay.video.section.resolution',
	durationSec: 'node.overlay.video.section.duration',
	audio: 'node.overlay.video.section.audio',
	imageCount: 'node.overlay.image.section.count',
} as const satisfies Record<keyof OutputPresets, TextKey>

/** More of them are no longer read one by one. */
const MOST_CHIPS = 8

/** What the output is to look like, by the model that will make it. Each choice is stored at once. */
export function OutputPresetPopover({ node, order, onDone }: ChoicesProps) {
	const { t } = useLocale()
	const { wordOf, inShort } = useOutputWords()
	const { choices, presets } = outputOf(node, order.task, givenOf(order.request, kindOfNode(node).capability))
	const change = (changed: Partial<OutputPresets>) =>
		changePresets(node.id, changed, inShort({ ...presets, ...changed }))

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
				onPick={(value) => change({ [name]: value })}
			/>
		)
	}
	return (
		<ChoicePopover icon={<Frame />} label={inShort(presets)} onDone={onDone}>
			{section('aspectRatio', (ratio) => (
				<>
					{ratio.includes(':') && <RatioFrame ratio={ratio} />}
					{wordOf.aspectRatio(ratio)}
				</>
			))}
			{section('resolution')}
			{choices.durationSec.length > MOST_CHIPS ? (
				<LengthSection
					title={t(TITLES.durationSec)}
					lengths={choices.durationSec}
					current={presets.durationSec ?? 0}
					onPick={(durationSec) => change({ durationSec })}
				/>
			) : (
				section('durationSec')
			)}
			{section('audio')}
			{section('imageCount')}
		</ChoicePopover>
	)
}
