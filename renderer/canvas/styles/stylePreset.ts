import type { NodeData, StylePreset } from '#shared'

/** A style preset. One that was dragged onto the canvas may have nothing but its id and name. */
export type StyleChoice = Pick<StylePreset, 'id' | 'name'> & Partial<StylePreset>

/** What a style node keeps of its preset. */
export const styleNodeData = (preset: StyleChoice): NodeData => ({
	presetId: preset.id,
	styleName: preset.name,
	styleDescription: preset.description,
	positivePrompt: preset.positivePrompt ?? '',
	negativePrompt: preset.negativePrompt ?? '',
	coverAssetUrl: preset.coverAssetUrl,
	refAssetUrls: preset.refAssetUrls,
	useCoverAsRef: preset.useCoverAsRef ?? false,
	stylePrompt: preset.positivePrompt ?? '',
})

/** The text that a dragged preset carries. */
export const encodeStyleDrag = (preset: StyleChoice): string => JSON.stringify(preset)

export function decodeStyleDrag(text: string): StyleChoice | undefined {
	try {
		const preset = JSON.parse(text)
		const isPreset = [preset?.id, preset?.name].every((value) => typeof value === 'string' && value !== '')
		return isPreset ? preset : undefined
	} catch {
		return undefined
	}
}
