/*
 * Calls the handlers of the recipe and prompt tools directly and checks the text they answer with,
 * parsed as JSON where it is structured. The recipe test writes real files to a temporary folder,
 * while the other tests write none. Mistakes in the input are expected as answers with a text, not
 * as exceptions.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { applySkills, buildTransitionSchedule, listSkillsTool } from './promptSkillTools'
import { readSkill } from './readSkill'

const signal = new AbortController().signal

/** Makes two folders for recipes. Recipes in the first one replace those of the same name in the second. */
function recipePlaces(files: Record<string, string>): string[] {
	// The environment variable has to be set before this runs. A fresh folder for each call keeps
	// the recipes of different calls apart.
	const folder = mkdtempSync(join(process.env.VELLORA_USER_DATA!, 'recipes-'))
	for (const [path, text] of Object.entries(files)) {
		mkdirSync(dirname(join(folder, path)), { recursive: true })
		writeFileSync(join(folder, path), text)
	}
	return [join(folder, 'own'), join(folder, 'home')]
}

test('recipes are listed beside the prompt skills, each once, and can be read by what they are called', async () => {
	// The first recipe starts with a byte order mark, has CRLF line ends and quotes its values,
	// and must still be parsed. It hides `home/ad` by its folder name, though the two have
	// different names inside. `Bad Name` and `nameless` must not be listed.
	const dirs = recipePlaces({
		'own/ad/SKILL.md': '\uFEFF---\r\nname: "ad-video"\r\ndescription: "Mine"\r\n---\r\nFour waves',
		'own/ad/scripts/build.sh': 'ffmpeg',
		'own/ad/.git/config': 'hidden',
		'own/ad/big.txt': 'x'.repeat(262_145),
		'home/ad/SKILL.md': '---\nname: ad-old\n---\n',
		'home/trailer/SKILL.md': '---\nname: trailer\n---\nCut',
		'home/Bad Name/SKILL.md': '---\nname: bad\n---\n',
		'home/nameless/SKILL.md': '---\ndescription: No name\n---\n',
	})
	const list = async (modality?: string) =>
		JSON.parse((await listSkillsTool(dirs).handler({ modality }, signal)).text).skills as { name: string }[]
	const recipes = [
		{ name: 'ad-video', kind: 'doc', description: 'Mine' },
		{ name: 'trailer', kind: 'doc', description: '' },
	]
	expect(await list('3d')).toMatchObject([{ id: '3d-prompt' }, ...recipes])
	expect(await list('audio')).toEqual(recipes)
	expect(await list()).toHaveLength(15 + 2)

	const read = async (input: object) => (await readSkill(dirs).handler(input as Record<string, unknown>, signal)).text
	expect(await read({ name: 'ad-video' })).toContain('Four waves')
	expect(await read({ name: 'ad' })).toContain('Four waves')
	// `.git` is left out, but `big.txt` is listed although it is one byte too large to be read.
	expect(JSON.parse(await read({ name: 'ad-video', listFiles: true })).files.sort()).toEqual([
		'SKILL.md',
		'big.txt',
		'scripts/build.sh',
	])
	expect(await read({ name: 'ad', file: 'scripts/build.sh' })).toBe('ffmpeg')
	// From `own/ad` this path leads to a recipe that exists, so the refusal is due to the bounds
	// and not to an absent file.
	expect(await read({ name: 'ad', file: '../../home/trailer/SKILL.md' })).toMatch(/^File path out of bounds: /)
	expect(await read({ name: 'ad', file: 'scripts' })).toBe('Cannot read file: scripts')
	expect(await read({ name: 'ad', file: 'big.txt' })).toBe('File too large (262145 bytes, limit 262144): big.txt')
	expect(await read({ name: 'nothing' })).toBe('Skill "nothing" not found. Candidates: ad-video, trailer')
	expect(await read({ name: '../ad' })).toBe('Invalid skill name: ../ad')
})

test('prompt skills run in their order, and every mistake in the arguments is named', async () => {
	const apply = (input: object) => applySkills.handler({ prompt: 'a cat', modality: 'image', ...input }, signal)
	const skills = ['enhance-prompt', 'scene-categories']
	// The unknown option must change nothing: the prompt has to equal that of two separate calls
	// without options, the second of which gets the result of the first.
	const both = JSON.parse((await apply({ skills, skillOptions: { 'enhance-prompt': { unknown: 1 } } })).text)
	const [first] = [JSON.parse((await apply({ skills: skills.slice(0, 1) })).text)]
	const second = JSON.parse((await apply({ prompt: first.prompt, skills: skills.slice(1) })).text)
	expect(both).toMatchObject({ prompt: second.prompt, applied: skills })

	const { text, isError } = await apply({ prompt: '', skills: [], skillOptions: { nothing: {} } })
	expect(isError).toBe(true)
	expect(text).toMatch(/^invalid arguments: prompt: .+; skills: .+; skillOptions: /)
})

// Four switches separate five looks. In the second case the switch times win over the number of
// looks: the text '2' is read as the list [2], and one switch makes 2 looks, not 1.
test.each([
	[{}, { mechanism: 'M10', looks: 5, durationSec: 8, switchTimes: [1.25, 2.95, 4.4, 6.55] }],
	[
		{ looks: 1, switchTimes: '2' },
		{ looks: 2, switchTimes: [2] },
	],
])('a change of outfits gets its schedule: %j', async (input, schedule) => {
	const { contract, ctx } = JSON.parse((await buildTransitionSchedule.handler(input, signal)).text)
	expect(ctx).toMatchObject(schedule)
	expect(contract).toContain(`${schedule.looks} looks`)
})
