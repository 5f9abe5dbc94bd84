import { Frame } from 'lucide-react'
import type { ReactNode } from 'react'
import { type TextKey, useLocale } from '../../core/locale'
import type { ChoicesProps } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { fitToOffer, offerOf, runnerOf, useRunners } from '../models'
import { textOf } from '../nodeFields'
import { ChoicePopover, ChoiceSection } from './ChoicePopover'
import {
	ASPECT_RATIOS,
	changePresets,
	DURATIONS_SEC,
	IMAGE_COUNTS,
	type OutputPresets,
	presetsOf,
	RESOLUTIONS,
} from './outputPresets'
import { RatioFrame } from './RatioFrame'

type Translate = ReturnType<typeof useLocale>['t']

interface Section {
	title: TextKey
	values: readonly (string | number | boolean)[]
	show(value: never, t: Translate): ReactNode
}

const SECTIONS: Record<keyof OutputPresets, Section> = {
	aspectRatio: {
		title: 'node.overlay.video.section.aspect',
		values: ASPECT_RATIOS,
		show: (ratio: string) => (
			<>
				<RatioFrame ratio={ratio} />
				{ratio}
			</>
		),
	},
	resolution: { title: 'node.overlay.video.section.resolution', values: RESOLUTIONS, show: (lines: string) => lines },
	durationSec: {
		title: 'node.overlay.video.section.duration',
		values: DURATIONS_SEC,
		show: (seconds: number) => `${seconds}s`,
	},
	audio: {
		title: 'node.overlay.video.section.audio',
		values: [false, true],
		show: (isOn: boolean, t) => t(`node.overlay.video.audio.${isOn ? 'on' : 'off'}`),
	},
	imageCount: {
		title: 'node.overlay.image.section.count',
		values: IMAGE_COUNTS,
		show: (count: number, t) => count + t('node.overlay.image.preset.countUnit'),
	},
}

/** What the output is to look like. Each choice is stored at once. */
export function OutputPresetPopover({ node, task, onDone }: ChoicesProps) {
	const { t } = useLocale()
	const kind = kindOfNode(node)
	const type = useRunners((runners) => runnerOf(node, task, runners).type)
	const offer = offerOf(type, kind.capability)
	const presets = fitToOffer(presetsOf(node), offer)
	const offered = kind.presets.filter((name) => offer[name]?.length !== 0)

	const toLabel = ({ aspectRatio: aspect, resolution: res, imageCount: count, durationSec, audio }: OutputPresets) => {
		if (!offered.includes('resolution') && kind.presets.includes('resolution')) {
			const length = offered.includes('durationSec') && `${durationSec}s`
			const pictures = offered.includes('imageCount') && count > 1 && count + t('node.overlay.image.preset.countUnit')
			return [aspect, length, pictures].filter(Boolean).join(' · ')
		}
		if (kind.presets.includes('durationSec')) {
			const audioSuffix = audio ? t('node.overlay.video.preset.audioSuffix') : ''
			return t('node.overlay.video.preset.format', { aspect, res, durationSec, audioSuffix })
		}
		return kind.presets.includes('imageCount') ? t('node.overlay.image.preset.format', { aspect, res, count }) : aspect
	}
	// Only the shape of a text can be chosen, and it has none of these until somebody does.
	const hasLabel = kind.presets.length > 1 || textOf(node.data?.aspectRatio)
	return (
		<ChoicePopover
			icon={<Frame />}
			label={hasLabel ? toLabel(presets) : t('node.overlay.video.section.aspect')}
			onDone={onDone}
		>
			{offered.map((name) => {
				const { title, values, show } = SECTIONS[name]
				return (
					<ChoiceSection
						key={name}
						title={t(title)}
						values={offer[name] ?? values}
						current={presets[name]}
						show={(value) => show(value as never, t)}
						onPick={(value) => changePresets(node.id, { [name]: value }, toLabel)}
					/>
				)
			})}
		</ChoicePopover>
	)
}
