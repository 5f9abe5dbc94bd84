/*
 * Checks that content declared as a 3-D model passes as JSON but fails as HTML, with the page's
 * title in the error.
 */
import { expect, test } from 'vitest'
import { assertMedia } from './assertMedia'

test('a 3-D model may be JSON, never a web page', () => {
	// Returns a function, because `toThrow` must make the call itself.
	const model = (text: string) => () => assertMedia({ bytes: Buffer.from(text), mimeType: 'model/gltf+json' })
	expect(model('{"asset": {"version": "2.0"}}')).not.toThrow()
	expect(model('<!DOCTYPE html><title>Link expired</title>')).toThrow('in place of the result: Link expired')
})
