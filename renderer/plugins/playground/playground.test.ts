// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { playgroundSlug } from './playground'

// Four times "abcdefghi-" makes 40 characters, so the cut drops only the x and leaves a final
// hyphen.
test.each([
	['  My Hot Automator! ', 'my-hot-automator'],
	['自动排版', 'playground-plugin'],
	[`${'Abcdefghi '.repeat(4)}x`, 'abcdefghi-abcdefghi-abcdefghi-abcdefghi-'],
])('a plugin named "%s" has the id "%s"', (name, id) => {
	expect(playgroundSlug(name)).toBe(id)
})
