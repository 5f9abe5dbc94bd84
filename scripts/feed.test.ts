/*
 * Checks that a feed is refused without https, or when its key file holds no private key, with a
 * message naming the setting.
 */
import { expect, test } from 'vitest'

const { findFeed } = await import('./release/feed.mjs' as string)

test.each([
	['updates.example.com', 'package.json', 'VELLORA_FEED_URL has to begin with https://'],
	['https://updates.example.com', 'package.json', 'VELLORA_RELEASE_KEY: there is no private key'],
])('no package is made for the feed %s with the key %s', (address, key, why) => {
	expect(() => findFeed({ VELLORA_FEED_URL: address, VELLORA_RELEASE_KEY: key })).toThrow(why)
})
