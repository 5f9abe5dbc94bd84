/*
 * Checks which links the parsers accept and what they read from them, and how text from a link is
 * shortened before a dialog quotes it. The tests call pure functions, so they need no window,
 * network or files.
 */
import { expect, test } from 'vitest'
import { oneShortLine } from '../plugins/install/confirmInstall'
import { isAuthDeepLink, parseAttributionDeepLink, parseInstallDeepLink, parseTemplateDeepLink } from './parseDeepLink'

const address = encodeURIComponent('https://plugins.test:8443/a b.zip')
/**
 * 64 hexadecimal digits in upper case, so a pinned result also shows that the parser turns them
 * into lower case.
 */
const pin = 'AB'.repeat(32)

test('links of the web are read within strict limits', () => {
	const target = { url: 'https://plugins.test:8443/a%20b.zip', sourceHost: 'plugins.test:8443' }
	expect(parseInstallDeepLink(` vellora://install?url=${address} `)).toEqual(target)
	const pinned = { ...target, sha256: pin.toLowerCase() }
	expect(parseTemplateDeepLink(`vellora://open?template=${address}&sha256=${pin}`)).toEqual(pinned)
	expect(isAuthDeepLink('vellora://auth')).toBe(true)
	const now = new Date(0)
	// `%20Blog` is trimmed and put in lower case. The blank `utm_medium` becomes `undefined`,
	// which `toEqual` treats like a missing key.
	expect(parseAttributionDeepLink('vellora://attribution?utm_source=%20Blog&utm_medium=%20', now)).toEqual({
		utm_source: 'blog',
		received_at: '1970-01-01T00:00:00.000Z',
	})
	expect(parseAttributionDeepLink('vellora://attribution?utm_source=a%20b')).toBeUndefined()
})

// One reason for refusal each: no address, another scheme, another host, a `file:` address, a
// login in the address, a hash of 63 digits, and a link of over 2048 characters.
test.each([
	'vellora://install',
	`other://install?url=${address}`,
	`vellora://open?url=${address}`,
	'vellora://install?url=file:///etc/passwd',
	'vellora://install?url=https%3A%2F%2Fmei%3Asecret%40plugins.test%2Fa.zip',
	`vellora://install?url=${address}&sha256=${pin.slice(1)}`,
	`vellora://install?url=${address}&more=${'x'.repeat(2048)}`,
])('%.80s is followed nowhere', (link) => {
	expect(parseInstallDeepLink(link)).toBeUndefined()
})

test('what a box quotes is one short line', () => {
	expect(oneShortLine('Painter" v1?\n\nSource: vellora.test\u202e')).toBe('Painter" v1? Source: vellora.test')
	expect(oneShortLine('x'.repeat(500))).toHaveLength(80)
})
