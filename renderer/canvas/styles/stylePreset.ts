import type { NodeData } from '#shared'

/** A named look that a style node feeds into the nodes it is wired to. */
export interface StylePreset {
	id: string
	name: string
	description?: string
	positivePrompt?: string
	negativePrompt?: string
	coverAssetUrl?: string
	refAssetUrls?: string[]
	useCoverAsRef?: boolean
}

/** What a style node keeps of its preset. */
export const styleNodeData = (preset: StylePreset, useCoverAsRef?: boolean): NodeData => ({
	presetId: preset.id,
	styleName: preset.name,
	positivePrompt: preset.positivePrompt ?? '',
	negativePrompt: preset.negativePrompt ?? '',
	coverAssetUrl: preset.coverAssetUrl,
	refAssetUrls: preset.refAssetUrls,
	useCoverAsRef: useCoverAsRef ?? preset.useCoverAsRef ?? false,
	stylePrompt: preset.positivePrompt ?? '',
})

/** What a dragged preset carries. */
export const encodeStyleDrag = (preset: StylePreset): string => JSON.stringify(preset)

export function decodeStyleDrag(text: string): StylePreset | undefined {
	try {
		const preset = JSON.parse(text)
		const isPreset = [preset?.id, preset?.name].every((value) => typeof value === 'string' && value !== '')
		return isPreset ? preset : undefined
	} catch {
		return undefined
	}
}
