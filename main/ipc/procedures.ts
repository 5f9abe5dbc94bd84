import type { Observable } from 'rxjs'
import type { z } from 'zod'

/** The page that has called a procedure. */
export interface CallContext {
	senderId: number
	/** Aborted once the page has closed, shows another document or has crashed. */
	gone?: AbortSignal
}

export interface InvokeProcedure<Args extends unknown[], Result> {
	kind: 'invoke'
	schema?: z.ZodType
	// Written as a method, so that procedures with any arguments fit one `ProcedureTree`.
	handle(args: Args, context: CallContext): Result | Promise<Result>
}

export interface SendProcedure<Args extends unknown[]> {
	kind: 'send'
	schema?: z.ZodType
	handle(args: Args, context: CallContext): void
}

export interface SubscriptionProcedure<Value> {
	kind: 'subscription'
	source(context: CallContext): Observable<Value>
}

// biome-ignore lint/suspicious/noExplicitAny: a tree holds procedures of every input and result
export type Procedure = InvokeProcedure<any, any> | SendProcedure<any> | SubscriptionProcedure<any>
export interface ProcedureTree {
	[name: string]: Procedure | ProcedureTree
}

/** A procedure that returns a result. Its arguments aren't checked, so the handler has to check them, or take none. */
export const invokeProcedure = <Result, Args extends unknown[] = []>(
	handler: (context: CallContext, ...args: Args) => Result | Promise<Result>,
): InvokeProcedure<Args, Result> => ({
	kind: 'invoke',
	handle: async (args, context) => await handler(context, ...args),
})

/** Request and response with an input that fits the schema. */
export const validatedProcedure = <Schema extends z.ZodType, Result>(
	schema: Schema,
	handler: (input: z.output<Schema>, context: CallContext) => Result | Promise<Result>,
): InvokeProcedure<[z.input<Schema>], Result> => ({
	kind: 'invoke',
	schema,
	handle: async ([input], context) => await handler(input as z.output<Schema>, context),
})

/** Fire and forget. */
export const sendProcedure = (handler: (context: CallContext) => void): SendProcedure<[]> => ({
	kind: 'send',
	handle: (_args, context) => handler(context),
})

/** Fire and forget; an input that doesn't fit the schema is dropped without a word. */
export const validatedSend = <Schema extends z.ZodType>(
	schema: Schema,
	handler: (input: z.output<Schema>, context: CallContext) => void,
): SendProcedure<[z.input<Schema>]> => ({
	kind: 'send',
	schema,
	handle: ([input], context) => handler(input as z.output<Schema>, context),
})

/** A stream of values pushed to the page that subscribed, until it unsubscribes or ends. */
export const subscriptionProcedure = <Value>(
	source: (context: CallContext) => Observable<Value>,
): SubscriptionProcedure<Value> => ({ kind: 'subscription', source })

/** How a page calls the procedures of a `ProcedureTree`, for example with `client.canvas.load.invoke({…})`. */
export type ClientOf<Tree> = {
	[Name in keyof Tree]: Tree[Name] extends InvokeProcedure<infer Args, infer Result>
		? { invoke(...args: Args): Promise<Result> }
		: Tree[Name] extends SendProcedure<infer Args>
			? { emit(...args: Args): void }
			: Tree[Name] extends SubscriptionProcedure<infer Value>
				? { subscribe(listener: (value: Value) => void): () => void }
				: ClientOf<Tree[Name]>
}
