/*
 * Checks which orders `UnaskedOrders` lets through, and how a refusal and a new word from the
 * person change that.
 */
import { expect, test } from 'vitest'
import { UnaskedOrders } from './unaskedOrders'

/**
 * Four films cost 4.60 dollars, and a fifth would make it 5.75, which is over the limit of 5.
 */
const film = { made: { video: 1 }, costUsd: 1.15, unpriced: 0 }

test('four films go out unasked, and four more each time the person was heard', () => {
	const orders = new UnaskedOrders()
	for (let times = 0; times < 2; times++) {
		expect([film, film, film, film, film].map((order) => orders.take(order))).toEqual([true, true, true, true, false])
		orders.startAnew()
	}
})

test('after a no not even a text goes out unasked, until the person is heard', () => {
	const orders = new UnaskedOrders()
	const text = { made: { text: 1 }, costUsd: 0, unpriced: 1 }
	orders.stop()
	expect([text, film].map((order) => orders.take(order))).toEqual([false, false])
	orders.startAnew()
	expect([text, film].map((order) => orders.take(order))).toEqual([true, true])
})

// The film that follows shows what the first order has used up. A refused order adds nothing, so
// the film still passes, whereas one unpriced order fills the whole limit.
test.each([
	['what costs all of it at once', { ...film, costUsd: 5 }, true, false],
	['what costs more', { ...film, costUsd: 5.01 }, false, true],
	['what may cost any sum', { ...film, costUsd: 0, unpriced: 1 }, true, false],
	['two of that kind', { ...film, costUsd: 0, unpriced: 2 }, false, true],
	['a text', { made: { text: 1 }, costUsd: 0, unpriced: 1 }, true, true],
])('%s goes out unasked: %s, and the film after it: %s', (_, order, isUnasked, isNextUnasked) => {
	const orders = new UnaskedOrders()
	expect([orders.take(order), orders.take(film)]).toEqual([isUnasked, isNextUnasked])
})
