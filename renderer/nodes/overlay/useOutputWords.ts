import type { OutputPresets } from '#vendors'
import { useLocale } from '../../core/locale'

/** What can be chosen of an output, in the user's language. */
export function useOutputWords() {
	const { t } = useLocale()
	const wordOf = {
		/** A value without a colon leaves the ratio to the model. */
		aspectRatio: (ratio: string) => (ratio.includes(':') ? ratio : t('node.overlay.video.aspect.auto')),
		resolution: (name: string) => name,
		durationSec: (seconds: number) => `${seconds}s`,
		audio: (isOn: boolean) => t(`node.overlay.video.audio.${isOn ? 'on' : 'off'}`),
		imageCount: (count: number) => count + t('node.overlay.image.preset.countUnit'),
	}
	const inShort = ({ aspectRatio, resolution, durationSec, audio, imageCount }: Partial<OutputPresets>): string =>
		[
			aspectRatio !== undefined && wordOf.aspectRatio(aspectRatio),
			resolution,
			durationSec && wordOf.durationSec(durationSec),
			audio && t('node.overlay.video.preset.audio'),
			imageCount && imageCount > 1 && t('node.overlay.image.preset.count', { count: imageCount }),
		]
			.filter(Boolean)
			.join(' · ')
	return { wordOf, inShort }
}
