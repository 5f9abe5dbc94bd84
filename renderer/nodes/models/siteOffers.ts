import { nearestShape } from '#shared'
import type { OutputPresets } from '../overlay/outputPresets'

/** The values that can be asked for; an empty list: it can't be chosen. Where nothing is said, all can. */
export type Offer = { readonly [Name in keyof OutputPresets]?: readonly OutputPresets[Name][] }

const ONE_IMAGE = { imageCount: [1], resolution: [] } as const

/** Sites that people sign in to take their own values only, and refuse all others. By vendor type and what is made. */
const OFFERS: Partial<Record<string, { Image?: Offer; Video?: Offer }>> = {
	'doubao-web': {
		Image: { ...ONE_IMAGE, aspectRatio: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3'] },
		Video: {
			aspectRatio: ['16:9', '9:16', '1:1', '4:3', '3:4', '21:9'],
			durationSec: [4, 10, 15],
			resolution: [],
			audio: [],
		},
	},
	'yuanbao-web': { Image: { ...ONE_IMAGE, aspectRatio: ['16:9', '9:16', '1:1', '4:3', '3:4'] } },
	'qwen-web': {
		Image: {
			aspectRatio: ['16:9', '9:16', '1:1', '4:3', '3:4', '3:2', '2:3'],
			imageCount: [1, 2, 3, 4],
			resolution: [],
		},
		Video: { aspectRatio: ['16:9', '9:16', '1:1', '4:3', '3:4'], durationSec: [2, 10, 15, 20, 30] },
	},
}

const ALL: Offer = {}

export const offerOf = (vendorType: string | undefined, capability: string): Offer =>
	OFFERS[vendorType ?? '']?.[capability as 'Image' | 'Video'] ?? ALL

type Wanted = Partial<Pick<OutputPresets, 'aspectRatio' | 'durationSec' | 'imageCount'>>

/** What is made of a choice that was meant for others: the next longer film, the nearest shape, fewer pictures. */
export function fitToOffer<Presets extends Wanted>(presets: Presets, offer: Offer): Presets {
	const { aspectRatio = '', durationSec = 0, imageCount = 1 } = presets
	const fit = {
		aspectRatio:
			offer.aspectRatio?.includes(aspectRatio) === false && nearestShape(sidesOf(aspectRatio), offer.aspectRatio),
		durationSec: offer.durationSec?.find((seconds) => seconds >= durationSec) ?? offer.durationSec?.at(-1),
		imageCount: offer.imageCount && Math.min(imageCount, offer.imageCount.at(-1)!),
	}
	const changed = Object.entries(fit).filter(([name, value]) => value && name in presets)
	return { ...presets, ...Object.fromEntries(changed) }
}

function sidesOf(ratio: string): { width: number; height: number } {
	const [width = 1, height = 1] = ratio.split(':').map(Number)
	return { width, height }
}
