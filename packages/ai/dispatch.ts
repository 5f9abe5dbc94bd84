import { ADAPTER_CATALOG, vendorsForKind, visionVendors } from './catalog'
import type { AdapterKind, ProviderContext, TextAdapter, VendorAdapters } from './contract'
import { withoutCredentials } from './hideCredentials'

const WHAT_KINDS_MAKE = {
	image: 'image generation',
	video: 'video generation',
	audio: 'speech synthesis',
	music: 'music generation',
	threed: '3D generation',
}

export function unsupportedVendorError({ type }: ProviderContext, kind: AdapterKind, what: string): Error {
	const vendors = vendorsForKind(kind)
	const list = vendors.length > 0 ? `Currently supported vendors: ${vendors.join(' / ')}.` : ''
	return new Error(
		`Vendor "${type}" does not support ${what}. Please switch to a different model at the bottom of the node, ` +
			`or assign another vendor for this task in Settings → Routing. ${list}`,
	)
}

function missingFactoryError(context: ProviderContext, kind: AdapterKind): Error {
	if (kind === 'lipsync') return new Error(`Provider "${context.type}" does not support lipsync`)
	if (kind !== 'text') return unsupportedVendorError(context, kind, WHAT_KINDS_MAKE[kind])
	return new Error(
		`Vendor "${context.type}" does not support text generation. Please pick a Text model at the bottom of the node, ` +
			'or assign Gemini / OpenAI / Anthropic / Ollama / Agnes for the "text" task in Settings → Routing.',
	)
}

type FactoryOf<Kind extends AdapterKind> = NonNullable<VendorAdapters[Kind]>

const adapterFor =
	<Kind extends AdapterKind>(kind: Kind) =>
	(context: ProviderContext, modelId: string): ReturnType<FactoryOf<Kind>> => {
		const create = ADAPTER_CATALOG.get(context.type)?.[kind]
		if (!create) throw missingFactoryError(context, kind)
		return withoutCredentials(create(context, modelId), context) as ReturnType<FactoryOf<Kind>>
	}

export const imageAdapterFor = adapterFor('image')
export const textAdapterFor = adapterFor('text')
export const videoAdapterFor = adapterFor('video')
export const speechAdapterFor = adapterFor('audio')
export const musicAdapterFor = adapterFor('music')
export const threeDAdapterFor = adapterFor('threed')
export const lipsyncAdapterFor = adapterFor('lipsync')

/** A text adapter that reads media, for the feature named. */
export function visionTextAdapterFor(context: ProviderContext, modelId: string, feature: string): TextAdapter {
	const vendors = visionVendors()
	if (vendors.includes(context.type)) return textAdapterFor(context, modelId)
	throw new Error(
		`Vendor "${context.type}" cannot read media content. ${feature} requires a model that can "see" the asset. ` +
			`Please assign the "text" task to: ${vendors.join(' / ')} in Settings → Routing.`,
	)
}
