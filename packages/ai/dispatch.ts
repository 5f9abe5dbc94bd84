import { reason } from '#shared'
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
	const others = vendors.length > 0 ? reason('supportedVendors', { vendors: vendors.join(' / ') }) : ''
	return new Error(reason('unsupported', { vendor: type, kind: what, others }))
}

/** Nobody knows the vendor: the plugin that brings it may not be loaded. */
export class MissingVendorError extends Error {}

function missingFactoryError(context: ProviderContext, kind: AdapterKind): Error {
	if (kind === 'lipsync') return new Error(reason('noLipsync', { vendor: context.type }))
	if (kind !== 'text') return unsupportedVendorError(context, kind, WHAT_KINDS_MAKE[kind])
	return new Error(reason('noTextGeneration', { vendor: context.type }))
}

type FactoryOf<Kind extends AdapterKind> = NonNullable<VendorAdapters[Kind]>

const adapterFor =
	<Kind extends AdapterKind>(kind: Kind) =>
	(context: ProviderContext, modelId: string): ReturnType<FactoryOf<Kind>> => {
		const create = ADAPTER_CATALOG.get(context.type)?.[kind]
		if (!create) {
			const error = missingFactoryError(context, kind)
			throw ADAPTER_CATALOG.has(context.type) ? error : new MissingVendorError(error.message)
		}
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
	throw new Error(reason('blind', { vendor: context.type, feature, vendors: vendors.join(' / ') }))
}
