/*
 * Finds the adapter for a vendor and a kind of work and prepares it for callers. Each lookup goes
 * through `adapterFor`, which takes the factory from the catalog, builds the adapter and wraps it
 * with `withoutCredentials`. Image and video adapters can get a second layer, which fits a request
 * to the model's record before the vendor's adapter sees it. If there is no factory, the type of
 * the error tells a vendor missing from the catalog from one that only lacks this kind.
 */
import { Failure, reason, whyOf } from '#shared'
import { ADAPTER_CATALOG, isOwnAdapter, vendorsForKind, visionVendors } from './catalog'
import type {
	AdapterKind,
	AsyncMediaAdapter,
	ImageAdapter,
	ProviderContext,
	TextAdapter,
	VendorAdapters,
	VideoRequest,
} from './contract'
import { fitImageRequest, fitVideoRequest } from './fitRequests'
import { withoutCredentials } from './hideCredentials'
import { recordOf } from './vendors'

const WHAT_KINDS_MAKE = {
	image: 'image generation',
	video: 'video generation',
	audio: 'speech synthesis',
	music: 'music generation',
	threed: '3D generation',
}

/**
 * If no vendor supports the kind, `others` stays empty, so that the message doesn't announce an
 * empty list.
 */
export function unsupportedVendorError({ type }: ProviderContext, kind: AdapterKind, what: string): Error {
	const vendors = vendorsForKind(kind)
	const others = vendors.length > 0 ? reason('supportedVendors', { vendors: vendors.join(' / ') }) : ''
	return new Failure(reason('unsupported', { vendor: type, kind: what, others }))
}

/** The task can't be done now. A plugin that isn't loaded yet may add the vendor that is missing. */
export class MissingVendorError extends Failure {}

/**
 * Lip sync and text have reasons of their own and no entry in `WHAT_KINDS_MAKE`. A new kind needs
 * either an entry there or a branch here.
 */
function missingFactoryError(context: ProviderContext, kind: AdapterKind): Error {
	if (kind === 'lipsync') return new Failure(reason('noLipsync', { vendor: context.type }))
	if (kind !== 'text') return unsupportedVendorError(context, kind, WHAT_KINDS_MAKE[kind])
	return new Failure(reason('noTextGeneration', { vendor: context.type }))
}

type FactoryOf<Kind extends AdapterKind> = NonNullable<VendorAdapters[Kind]>

/**
 * Takes the kind first, so that one lookup serves all kinds and each result still has the adapter
 * type of its kind.
 */
const adapterFor =
	<Kind extends AdapterKind>(kind: Kind) =>
	(context: ProviderContext, modelId: string): ReturnType<FactoryOf<Kind>> => {
		const create = ADAPTER_CATALOG.get(context.type)?.[kind]
		if (!create) {
			const error = missingFactoryError(context, kind)
			// Both cases carry the same words. Only the class differs, so a caller can keep a task
			// for a vendor that may still appear and give up on one that lacks the kind.
			throw ADAPTER_CATALOG.has(context.type) ? error : new MissingVendorError(whyOf(error))
		}
		return withoutCredentials(create(context, modelId), context) as ReturnType<FactoryOf<Kind>>
	}

/** Whether requests are fitted to the model's record. Adapters from elsewhere may take more than the record says. */
const isKnown = (type: string, kind: AdapterKind): boolean =>
	recordOf(type).models.length > 0 && isOwnAdapter(type, kind)

export function imageAdapterFor(context: ProviderContext, modelId: string): ImageAdapter {
	const adapter = adapterFor('image')(context, modelId)
	if (!isKnown(context.type, 'image')) return adapter
	const { makesSingles, waitsItsTurn } = adapter
	// The members are copied by name, so a new member of `ImageAdapter` has to be added here too,
	// or it gets lost for fitted vendors. `generate` is called on the adapter itself, which keeps
	// its `this`.
	return {
		makesSingles,
		waitsItsTurn,
		generate: (request, options) => adapter.generate(fitImageRequest(context.type, modelId, request), options),
	}
}

export const textAdapterFor = adapterFor('text')
export function videoAdapterFor(context: ProviderContext, modelId: string): AsyncMediaAdapter<VideoRequest> {
	const adapter = adapterFor('video')(context, modelId)
	if (!isKnown(context.type, 'video')) return adapter
	// Only `submit` sees a request and needs fitting. The other two work on a task id and pass it
	// on unchanged.
	return {
		waitsItsTurn: adapter.waitsItsTurn,
		submit: (request, options) => adapter.submit(fitVideoRequest(context.type, modelId, request), options),
		poll: (taskId, options) => adapter.poll(taskId, options),
		fetchResult: (taskId, options) => adapter.fetchResult(taskId, options),
	}
}

export const speechAdapterFor = adapterFor('audio')
export const musicAdapterFor = adapterFor('music')
export const threeDAdapterFor = adapterFor('threed')
export const lipsyncAdapterFor = adapterFor('lipsync')

/** A text adapter that can read media. If the vendor has none, the error names the `feature` that needs it. */
export function visionTextAdapterFor(context: ProviderContext, modelId: string, feature: string): TextAdapter {
	// The check runs before the lookup, because a vendor can have a text adapter and still be
	// unable to read media.
	const vendors = visionVendors()
	if (vendors.includes(context.type)) return textAdapterFor(context, modelId)
	throw new Failure(reason('blind', { vendor: context.type, feature, vendors: vendors.join(' / ') }))
}
