import * as z from 'zod'
import type { AdapterKind, VendorAdapters } from '#ai'
import { Failure, mapValues, reason } from '#shared'

/** What a call has to answer, and how its author is told. */
interface Answer {
	schema: z.ZodType
	shape: string
}

/** Authors pass on what a server calls its file, such as `image/png;charset=UTF-8`. */
const mimeType = z.string().transform((type) => type.split(';')[0]!.trim().toLowerCase())
const file = z.looseObject({ bytes: z.instanceof(Uint8Array), mimeType })
const media: Answer = {
	schema: file.extend({ more: z.array(file).optional() }),
	shape: '{ bytes: Uint8Array, mimeType: string }',
}
const text: Answer = { schema: z.looseObject({ text: z.string() }), shape: '{ text: string }' }
/** One without a task is the vendor's refusal. */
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

/** The same adapters. Where one lacks a call, or answers it with something else, its author is told what is expected. */
export const checkAnswers = (vendor: string, adapters: VendorAdapters): VendorAdapters =>
	mapValues(adapters as Record<string, Call>, (create, kind) =>
		Object.hasOwn(CALLS, kind) ? checkAdapter(vendor, kind as AdapterKind, create) : create,
	)

const checkAdapter =
	(vendor: string, kind: AdapterKind, create: Call): Call =>
	(...given) => {
		const adapter: object = Object(create(...given))
		const checked = mapValues(CALLS[kind], ({ schema, shape }, name) => async (...args: unknown[]) => {
			const call: unknown = Reflect.get(adapter, name)
			const answer = typeof call === 'function' ? schema.safeParse(await call.apply(adapter, args)) : undefined
			if (answer?.success) return answer.data
			throw new Failure(reason('vendorAnswersWrongly', { vendor, call: `${kind}.${name}()`, shape }))
		})
		// Not of the adapter itself: its author may have frozen it.
		return new Proxy(Object.create(adapter), {
			get: (_, name) => Reflect.get(Object.hasOwn(checked, name) ? checked : adapter, name),
		})
	}
