/*
 * Pins down the rules for endpoints, object keys, MIME types and version checks with small sets of
 * inputs and results. The functions are called directly, without a bucket.
 */
import { expect, test } from 'vitest'
import {
	confineToRoot,
	isSafeKey,
	joinKey,
	normalizeEndpoint,
	normalizeRootPrefix,
	parentPrefix,
	uniqueName,
} from './storageKeys'
import { resolveMime } from './storageMime'
import { meetsMinVersion } from './version'

test('endpoints', () => {
	expect(normalizeEndpoint(' HTTP://minio.local:9000/ ')).toEqual({ host: 'minio.local:9000', secure: false })
	expect(normalizeEndpoint('s3.example.com')).toEqual({ host: 's3.example.com', secure: true })
})

test('prefixes and keys', () => {
	expect(normalizeRootPrefix('/a/b/')).toBe('a/b/')
	expect(normalizeRootPrefix('///')).toBe('')
	expect(joinKey('', '/x.png')).toBe('x.png')
	expect(joinKey('a', 'x.png')).toBe('a/x.png')
	expect(parentPrefix('a/b/c.png')).toBe('a/b/')
	expect(parentPrefix('c.png')).toBe('')
	expect(uniqueName('photo.png', new Set(['photo.png']), 2)).toBe('photo-2.png')
	expect(uniqueName('.env', new Set(['.env']), 2)).toBe('.env-2')
})

// The last key is one character over the limit of 1024. `confineToRoot` has to throw for the same
// keys that `isSafeKey` refuses.
test.each(['', '/a', 'a/../b', './a', 'a\\b', 'a\0', 'a'.repeat(1025)])('refuses the key %j', (key) => {
	expect(isSafeKey(key)).toBe(false)
	expect(() => confineToRoot('root/', key)).toThrow('Invalid object key')
})

// The extension in the third row is also the name of a member that objects inherit. A plain lookup
// in the table would find a function instead of a type.
test.each([
	['clip.MOV', 'application/octet-stream', 'video/quicktime'],
	['clip.mov', 'video/mp4', 'video/mp4'],
	['constructor.constructor', undefined, 'application/octet-stream'],
])('type of %s declared %s', (name, declared, expected) => {
	expect(resolveMime(name, declared)).toBe(expected)
})

test.each([
	['1.2.10', '1.2.9', true],
	['1.2', '1.2.0', true],
	['1.9.0', '1.10.0', false],
	['1.0.3-beta', '1.0.3', true],
	['1.2.0-beta.1', '1.2.0', true],
	['1.1.9', '1.2.0-beta.1', false],
	['dev', '0.1', false],
	['1.0.0', '1.2.3.4', true],
	['1.0.0', '', true],
])('version %s against %s', (current, required, expected) => {
	expect(meetsMinVersion(current, required)).toBe(expected)
})
