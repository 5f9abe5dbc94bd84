import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { installAgent } from '../../../tests/app/agents/installAgent'
import { userDataDir } from '../../core/paths'
import { CLI_REGISTRY } from './cliRegistry'
import { listCliSkills } from './cliSkills'
import { detectClis, onCliListUpdated } from './detectClis'

test('tools are found as in a terminal, their versions follow, and new ones when asked again', async () => {
	vi.stubEnv('SHELL', '')
	vi.stubEnv('PATH', installAgent('gemini').path)
	const published = vi.fn()
	onCliListUpdated(published)
	const find = (list: Awaited<ReturnType<typeof detectClis>>, id: string) => list.find((one) => one.id === id)
	const first = await detectClis()
	// Tools that aren't installed are listed too, in the order of the registry.
	expect(first.map(({ id }) => id)).toEqual(CLI_REGISTRY.map(({ id }) => id))
	expect(find(first, 'gemini')).toMatchObject({ available: true, caveats: [{ kind: 'availability' }] })
	expect(find(first, 'kimi')).toMatchObject({
		available: false,
		reason: 'kimi not found. Install: pip install kimi-cli',
	})
	// The version isn't awaited by `detectClis`; it arrives with a later update of the list, so
	// the test has to poll for it.
	await vi.waitFor(() => expect(published).toHaveBeenCalledTimes(2), 10_000)
	expect(find(published.mock.lastCall![0], 'gemini')).toMatchObject({ version: '1.2.3' })
	// A repeated call without `force` publishes nothing new, so the count stays at two.
	await detectClis()
	expect(published).toHaveBeenCalledTimes(2)

	vi.stubEnv('PATH', installAgent('kimi').path)
	expect(find(await detectClis({ force: true }), 'kimi')).toMatchObject({ available: true })
	vi.unstubAllEnvs()
})

test('recipes are read from all three places, the project’s own first', async () => {
	const put = (place: string, name: string, text: string) => {
		const path = join(userDataDir, place, '.claude/skills', name, 'SKILL.md')
		mkdirSync(dirname(path), { recursive: true })
		writeFileSync(path, text)
		return join(userDataDir, place)
	}
	const builtinDir = put('builtin', 'ad-video', '---\nname: ad-video\ndescription: "An ad"\n---\nOld')
	// Has the same name as the built-in recipe and replaces it, so "Mine" is expected instead of
	// "Old".
	const homeDir = put('home', 'ad-video', '---\nname: ad-video\ndescription: >\n  More lines\n---\nMine')
	// Must not show up in the result: the text names no recipe, and the folder's name contains a
	// space.
	put('home', 'No skill', 'Just text')
	// Covers a byte order mark, Windows line ends and a quoted name. The name in the file, `a-b`,
	// wins over the folder `b`, and the 9000 characters are cut to 8000.
	const workspaceDir = put('project', 'b', `\uFEFF---\r\nname: 'a-b'\r\n---\r\n\r\n${'x'.repeat(9000)}`)
	expect(await listCliSkills({ builtinDir, homeDir, workspaceDir })).toEqual([
		{ name: 'a-b', body: 'x'.repeat(8000), source: 'project' },
		{ name: 'ad-video', body: 'Mine', source: 'user' },
	])
})
