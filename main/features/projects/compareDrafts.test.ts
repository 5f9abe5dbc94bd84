/*
 * Checks `compareDrafts` by writing its result as a short string, one mark per scene of the new
 * draft. The table compares with a single earlier draft, and the later tests cover moved numbers,
 * several drafts, page breaks and a very long line.
 */
import { expect, test } from 'vitest'
import { compareDrafts } from './compareDrafts'

/**
 * No two of these scenes share a heading or a sentence, so matches in the table come from the same
 * scene or from an edited copy.
 */
const a = 'INT. KITCHEN - DAY\nMara cooks.\nShe hums a song.'
const b = 'EXT. HARBOUR - NIGHT\nA ship comes in.\nNobody waits for it.'
const c = '内景 灯塔 - 夜\n林晚推开门，风灌了进来。\n她点亮了灯。'
const d = 'INT. CAR - DAY\nThey drive.'
const e = 'EXT. ROAD - DUSK\nThe car stops. They get out.'
const f = 'INT. BARN\nMara sweeps.\nIt rains.\nJon sings.\nHe sleeps.'

/**
 * Where each scene comes from: `2` is the third scene of the previous draft, `~2` the same with changes, `~2+3` two
 * joined scenes, and `1:2` a scene of an older draft.
 */
const shown = (scenes: string[], ...drafts: string[][]) =>
	compareDrafts(scenes, drafts)
		.map((origin) => {
			if (!origin) return 'new'
			const { draft, place, isSame, joined = [] } = origin
			// Draft 0 gets no prefix. A changed scene at place 0 of draft 1 reads `~1:0`.
			return `${isSame ? '' : '~'}${draft ? `${draft}:` : ''}${[place, ...joined].join('+')}`
		})
		.join(' ')

// The cases lie on both sides of the limits in `findChanged`. With "park" for "drive", one of two
// lines and one of two words stay, which gives 0.5. That is enough only because the scenes before
// and after are unchanged. A scene that has moved needs 0.65.
test.each<[what: string, scenes: string[], before: string[], expected: string]>([
	['nothing has changed', [a, b, c], [a, b, c], '0 1 2'],
	['one was put before all', [e, a, b, c], [a, b, c], 'new 0 1 2'],
	['two have changed places, one is cut', [a, c, b, e], [a, b, c, d, e], '0 2 1 4'],
	['a word was changed', [a, b.replace('ship', 'boat'), c], [a, b, c], '0 ~1 2'],
	[
		'so in a chapter, above the end of a page',
		['第一章 灯塔\n林晚关上门。\n第 1 页\n风灌了进来。\n雨停了。'],
		['第一章 灯塔\n林晚推开门。\n第 1 页\n风灌了进来。\n雨停了。'],
		'~0',
	],
	['so in one sentence', [a, d.replace('drive', 'park'), c], [a, d, c], '0 ~1 2'],
	['so in the heading', [a, c.replace('夜', '日'), e], [a, c, e], '0 ~1 2'],
	['another scene stands in its place', [a, e, c], [a, b, c], '0 new 2'],
	['moved and changed', [b.replace('Nobody', 'No one'), a, c, d], [a, c, d, b], '~3 0 1 2'],
	['the same scene twice, with one before them', [e, a, d, b, d], [a, d, b, d], 'new 0 1 2 3'],
	['one of two same scenes is cut', [a, b, d], [a, d, b, d], '0 2 3'],
	[
		'one was divided',
		[a, 'INT. BARN\nMara sweeps.\nIt rains.', 'INT. LOFT\nJon sings.\nHe sleeps.', c],
		[a, f, c],
		'0 ~1 ~1 2',
	],
	[
		'two were joined',
		[f.replace('Jon', 'He'), c],
		['INT. BARN\nMara sweeps.\nIt rains.', 'INT. LOFT\nHe sings.\nHe sleeps.', c],
		'~0+1 2',
	],
	[
		'an earlier release had cut it at its pages',
		['会唱歌的树\n第1页 小屋\n陈默点灯。\nP2-3：船来了。\n\n第4页\n林晚推开门。'],
		['会唱歌的树\n第1页 小屋\n陈默点灯。', 'P2-3：\n船来了。', '第4页\n林晚推开门。'],
		'~0+1+2',
	],
	['another film', [e, d], [a, b, c], 'new new'],
])('%s', (_, scenes, before, expected) => {
	expect(shown(scenes, before)).toBe(expected)
})

// The number is cut from the heading before comparing, so the scene with the ship has the same key
// as 第二场 and as 第三场, and counts as unchanged.
test('scenes that are called by their numbers are still known when those have moved on', () => {
	const before = ['第一场\n陈默点灯。', '第二场\n船来了。', '第三章 重逢\n林晚推开门。']
	expect(
		shown(['第一场\n陈默点灯。', '第二场\n下雨了。', '第三场\n船来了。', '第四章 重逢\n林晚推开门。'], before),
	).toBe('0 new 1 2')
	const pages = ['# 第1页\n陈默点灯。', '# 第2-3页\n船来了。', '# Page 4\n林晚推开门。']
	expect(
		shown(['# 第1页\n陈默点灯。', '# 第2页\n下雨了。', '# 第3-4页\n船来了。', '# Page 5\n林晚推开门。'], pages),
	).toBe('0 new 1 2')
})

test('what has been cut is found in the newest draft that had it', () => {
	// Each draft is searched only for scenes that have no origin yet: `a` is in draft 0, `b` at
	// place 1 of draft 1, and `e` at place 0 of draft 2.
	expect(shown([a, b, e], [a], [d, b], [e, b])).toBe('0 1:1 2:0')
	// An unchanged scene of an older draft is preferred to a changed one of the newest draft.
	expect(shown([a, b], [a, b.replace('ship', 'boat')], [b])).toBe('0 1:0')
	// Changed scenes are looked for in the first two drafts only, so draft 1 is the last that can
	// give a `~`.
	expect(shown([a, b.replace('ship', 'boat')], [a], [b])).toBe('0 ~1:0')
})

test('how a screenplay is written says nothing of its scenes', () => {
	const before = ['THE LIGHTHOUSE\nby Mei', a, '内景 客厅 - 夜\n林晚走了。\n12.\n“谁？”', 'INT. BARN\nMARA\nI see.']
	const now = [
		`THE LIGHTHOUSE\nby Mei\n\n**${a.replace('\n', '**\n\n')}`,
		'3、内景 客厅 — 夜\n林晚走了。"谁?"',
		'12 INT. BARN 12\nMARA\nI\n(MORE)\n13.\nMARA (CONT’D)\nsee.',
	]
	expect(shown(now, before)).toBe('1 2 3')
})

test('a long row of spaces holds nothing up', () => {
	// The line begins like a page number and fails to be one only at the final `x`. A pattern that
	// backtracks over the spaces again and again would exceed the test's time limit.
	const scene = `INT. SEA\n1${' '.repeat(300_000)}x`
	expect(shown([scene], [scene])).toBe('0')
})
