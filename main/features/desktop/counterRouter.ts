/*
 * Keeps one number in memory, which starts at 0 and is shared by all callers. Changes go through
 * `set`, so subscribers get every new value, and a new subscriber gets the current one at once.
 */
import { BehaviorSubject } from 'rxjs'
import * as z from 'zod'
import { invokeProcedure, sendProcedure, subscriptionProcedure, validatedProcedure } from '../../ipc/procedures'

const counterSubject = new BehaviorSubject(0)

const set = (value: number): number => {
	counterSubject.next(value)
	return value
}

/** An example with several kinds of procedures. */
export const counterRouter = {
	subscribe: subscriptionProcedure(() => counterSubject),
	get: invokeProcedure(() => counterSubject.value),
	increment: invokeProcedure(() => set(counterSubject.value + 1)),
	decrement: invokeProcedure(() => set(counterSubject.value - 1)),
	reset: sendProcedure(() => void set(0)),
	set: validatedProcedure(z.number(), set),
}
