import * as z from 'zod'
import type { AdapterKind, VendorAdapters } from '#ai'
import { Failure, mapValues, reason } from '#shared'
import { runPluginCode } from './runPluginCode'

/** What a method of a plugin's adapter must return. `shape` describes this in the error for the plugin's author. */
interface Answer {
	schema: z.ZodType
	shape: string
}

/** Removes parameters, because plugins may pass on the server's content type, such as `image/png;charset=UTF-8`. */
const mimeType = z.string().transform((type) => type.split(';')[0]!.trim().toLowerCase())
const file = z.looseObject({ bytes: z.instanceof(Uint8Array), mimeType })
const media: Answer = {
	schema: file.extend({ more: z.array(file).optional() }),
	shape: '{ bytes: Uint8Array, mimeType: string }',
}
const text: Answer = { schema: z.looseObject({ text: z.string() }), shape: '{ text: string }' }
/** `vendorTaskId` is not required here, because an answer without it counts as the vendor's refusal. */
const task: Answer = { schema: z.looseObject({}), shape: '{ vendorTaskId: string }' }
const progress: Answer = {
	schema: z.looseObject({ status: z.enum(['running', 'succeeded', 'failed', 'transient_error']) }),
	shape: "{ status: 'running' | 'succeeded' | 'failed' }",
}
const order: Record<string, Answer> = { submit: task, poll: progress, fetchResult: media }

const CALLS: Record<AdapterKind, Record<string, Answer>> = {
	text: { generate: text },
	image: { generate: media },
	video: order,
	audio: order,
	music: order,
	threed: order,
	lipsync: order,
}

type Call = (...args: unknown[]) => unknown

/** Where adapters come from. */
interface Source {
	pluginId: string
	vendor: string
}

/**
 * Makes the adapters of a plugin throw if a method is missing or returns something invalid. The error tells the
 * plugin's author what is expected.
 */
export const checkAnswers = (source: Source, adapters: VendorAdapters): VendorAdapters =>
	mapValues(adapters as Record<string, Call>, (create, kind) =>
		Object.hasOwn(CALLS, kind)
			? checkAdapter(source, kind as AdapterKind, create)
			: (...args: unknown[]) => runPluginCode(source.pluginId, () => create(...args)),
	)

const checkAdapter =
	({ pluginId, vendor }: Source, kind: AdapterKind, create: Call): Call =>
	(...given) => {
		const adapter: object = Object(runPluginCode(pluginId, () => create(...given)))
		const checked = mapValues(CALLS[kind], ({ schema, shape }, name) => async (...args: unknown[]) => {
			const call: unknown = Reflect.get(adapter, name)
			const run = () => runPluginCode(pluginId, () => (call as Call).apply(adapter, args))
			const answer = typeof call === 'function' ? schema.safeParse(await run()) : undefined
			if (answer?.success) return answer.data
			throw new Failure(reason('vendorAnswersWrongly', { vendor, call: `${kind}.${name}()`, shape }))
		})
		// The proxy wraps a new object, because it could not replace the methods of an adapter that is frozen.
		return new Proxy(Object.create(adapter), {
			get: (_, name) => Reflect.get(Object.hasOwn(checked, name) ? checked : adapter, name),
		})
	}
