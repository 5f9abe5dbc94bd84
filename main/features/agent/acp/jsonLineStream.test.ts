import { expect, test } from 'vitest'
import { JsonLineStream } from './jsonLineStream'

const message = (id: number) => `{"jsonrpc":"2.0","id":${id}}`

test.each([
	['pieces of lines', ['{"a"', ':1}', '\n{"a":2}\r\n{"a":3}'], [{ a: 1 }, { a: 2 }, { a: 3 }]],
	['what programs print in between', [`${message(1)}\nLoading …\n${message(2)}\n`], [{ id: 1 }, { id: 2 }]],
	['a value over several lines', ['{\n  "a": [\n    1\n  ]\n}\n{"a":2}\n'], [{ a: [1] }, { a: 2 }]],
	['a brace within a text', ['{"a": "\\"}",\n"b": 1}\n'], [{ a: '"}', b: 1 }]],
	['words in braces', ['{ starting\nstarted }\n{"a":1}\n'], [{ a: 1 }]],
	['an open bracket in a log line', [`[info] it says "hi\n${message(1)}\n`], [{ id: 1 }]],
	['the longest value that is held', [`[\n${'0,\n'.repeat(255)}0]\n`], [Array(256).fill(0)]],
	['one that is longer', [`[\n${'0,\n'.repeat(256)}0]\n{"a":1}\n`], [{ a: 1 }]],
])('messages arrive whole despite %s', (_what, chunks, expected) => {
	const received: unknown[] = []
	const stream = new JsonLineStream((value) => received.push(value))
	for (const chunk of chunks) stream.feed(chunk)
	stream.flush()
	expect(received).toEqual(expected.map((value) => (Array.isArray(value) ? value : expect.objectContaining(value))))
})
