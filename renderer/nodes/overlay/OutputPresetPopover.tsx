import { ChevronDown, Frame } from 'lucide-react'
import type { ReactNode } from 'react'
import { type TextKey, useLocale } from '../../app/locale'
import { Button, Popover, PopoverContent, PopoverTrigger } from '../../ui'
import type { ChoicesProps } from '../kinds/nodeKind'
import { kindOfNode } from '../kinds/nodeKinds'
import { textOf } from '../nodeFields'
import {
	ASPECT_RATIOS,
	changePresets,
	DURATIONS_SEC,
	IMAGE_COUNTS,
	type OutputPresets,
	presetsOf,
	RESOLUTIONS,
} from './outputPresets'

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

const FRAME_SIDE_PX = 14

/** A small frame of that shape. */
function RatioFrame({ ratio }: { ratio: string }) {
	const [width = 1, height = 1] = ratio.split(':').map(Number)
	const scale = FRAME_SIDE_PX / Math.max(width, height)
	return (
		<span className="grid size-3.5 place-items-center">
			<span
				className="rounded-[2px] border-[1.5px] border-current"
				style={{ width: width * scale, height: height * scale }}
			/>
		</span>
	)
}

/** What the output is to look like. Each choice is stored at once. */
export function OutputPresetPopover({ node, onDone }: ChoicesProps) {
	const { t } = useLocale()
	const kind = kindOfNode(node)
	const presets = presetsOf(node)

	const toLabel = ({ aspectRatio: aspect, resolution: res, imageCount: count, durationSec, audio }: OutputPresets) => {
		if (kind.presets.includes('durationSec')) {
			const audioSuffix = audio ? t('node.overlay.video.preset.audioSuffix') : ''
			return t('node.overlay.video.preset.format', { aspect, res, durationSec, audioSuffix })
		}
		return kind.presets.includes('imageCount') ? t('node.overlay.image.preset.format', { aspect, res, count }) : aspect
	}
	// Only the shape of a text can be chosen, and it has none of these until somebody does.
	const hasLabel = kind.presets.length > 1 || textOf(node.data?.aspectRatio)
	return (
		<Popover>
			<PopoverTrigger>
				<Button look="quiet">
					<Frame />
					{hasLabel ? toLabel(presets) : t('node.overlay.video.section.aspect')}
					<ChevronDown className="size-3.5!" />
				</Button>
			</PopoverTrigger>
			<PopoverContent
				side="top"
				onEscapeKeyDown={() => requestAnimationFrame(onDone)}
				className="grid w-80 grid-cols-1 gap-3.5"
			>
				{kind.presets.map((name) => {
					const { title, values, show } = SECTIONS[name]
					return (
						<fieldset key={name} className="grid gap-1.5">
							<legend className="pb-1.5 text-muted-foreground text-xs">{t(title)}</legend>
							<div className="flex flex-wrap gap-1">
								{values.map((value) => (
									<Button
										key={String(value)}
										aria-pressed={value === presets[name]}
										onClick={() => changePresets(node.id, { [name]: value }, toLabel)}
										className="min-w-12 px-2 aria-pressed:border-primary aria-pressed:bg-primary/15"
									>
										{show(value as never, t)}
									</Button>
								))}
							</div>
						</fieldset>
					)
				})}
			</PopoverContent>
		</Popover>
	)
}
