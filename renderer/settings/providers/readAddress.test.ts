/*
 * Checks which scheme a typed address is given and which endings are cut off before it is stored.
 */
import { expect, test } from 'vitest'
import { readAddress } from './readAddress'

test.each([
	[' api.example.com/v1 ', 'https://api.example.com/v1'],
	['http://api.example.com', 'http://api.example.com'],
	['https://api.example.com/v1/chat/completions', 'https://api.example.com/v1'],
	['localhost:11434', 'http://localhost:11434'],
	['127.0.0.1:11434/v1', 'http://127.0.0.1:11434/v1'],
	['192.168.1.20', 'http://192.168.1.20'],
	['172.40.0.1', 'https://172.40.0.1'],
	['studio.local:8000', 'http://studio.local:8000'],
	['[::1]:11434', 'http://[::1]:11434'],
	['', ''],
])('%j is stored as %j', (typed, stored) => {
	expect(readAddress(typed)).toBe(stored)
})
