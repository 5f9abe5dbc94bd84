import { expect, test } from 'vitest'
import { readHeading } from './headings'
import { readSections } from './sections'
import { splitScript } from './splitScript'

const blocksOf = (...lines: string[]) =>
	splitScript(lines.join('\r\n')).blocks.map(({ kind, heading, lead, body, epIndex }) => [
		...[kind, heading, lead ? `${lead} | ${body}` : body, epIndex],
	])

test.each<[line: string, heading: string]>([
	['INT. KITCHEN - NIGHT', 'INT. KITCHEN - NIGHT'],
	['  int./ext. car – day  ', 'int./ext. car – day'],
	['内景 客厅 — 夜', '内景 客厅 — 夜'],
	['I/E. CAR', 'I/E. CAR'],
	['INT/EXT. CAR - DAY', 'INT/EXT. CAR - DAY'],
	['INT KITCHEN - NIGHT', 'INT KITCHEN - NIGHT'],
	['**INT. KITCHEN - NIGHT**', 'INT. KITCHEN - NIGHT'],
	['### INT. KITCHEN', 'INT. KITCHEN'],
	['【内景 客厅 夜】', '内景 客厅 夜'],
	['内景：客厅 - 夜', '内景：客厅 - 夜'],
	['内景，客厅，夜', '内景，客厅，夜'],
	// The numbers of scenes aren't part of their headings.
	['2 INT. HOUSE - DAY 2', 'INT. HOUSE - DAY'],
	['12A. EXT. GATE 12 - DAY    12A', 'EXT. GATE 12 - DAY'],
	['SCENE 3 - INT. KITCHEN', 'INT. KITCHEN'],
	['Scene 3. Kitchen. Night.', 'Kitchen. Night.'],
	['第十二场 外景 码头 - 黎明', '外景 码头 - 黎明'],
	['3、内景 客厅', '内景 客厅'],
	['第三场 客厅 夜 内', '客厅 夜 内'],
	['第3场：客厅', '客厅'],
	['第三场', '第三场'],
	['场景3：客厅 夜 内', '客厅 夜 内'],
	['3、客厅 夜 内', '客厅 夜 内'],
	['1-3 夜 内 客厅', '夜 内 客厅'],
	['2.码头　日外', '码头　日外'],
	// Blanks and numbers as Chinese input methods write them.
	['外景　码头　夜', '外景　码头　夜'],
	['１．客厅　内　夜', '客厅　内　夜'],
	['一、客厅 内 夜', '客厅 内 夜'],
	['十二　客厅　内　夜　十二', '客厅　内　夜'],
])('"%s" opens a scene', (line, heading) => {
	expect(readHeading(line)).toEqual({ kind: 'scene', text: heading })
})

test.each(['第一集', 'EP01', 'Act 2', '第一集 灯塔', '第二集：归来', 'EPISODE 1: PILOT', 'EPISODE 2 THE STORM'])(
	'"%s" opens an episode',
	(line) => expect(readHeading(line)).toEqual({ kind: 'episode', text: line }),
)

test.each([
	...['第三章', '第一回重逢', '第三章：谁是凶手？', '第三章:谁是凶手？', '第二回 合上的门。', '第２章　谁在敲门？'],
	...[
		'第一章——灯塔',
		'第二章——谁在敲门？',
		'第2章-谁在敲门？',
		'第三章·你回来了！',
		'第三章、你回来了！',
		'第三章《谁在敲门？》',
	],
])('"%s" opens a chapter', (line) => expect(readHeading(line)).toEqual({ kind: 'chapter', text: line }))

test.each([
	...['INT.HOUSE', '12 interesting things', '3 days, two nights', 'EXT 204', 'Scene 3 was the best night of all'],
	...['Episode 2 recap', 'Episode 2: the one that nobody saw.', '第二集我没看。', '第一集 完', '第一部分'],
	...[
		'第三场，我们输了。',
		'第三场戏我演得不好',
		'第一场雨下了三天。',
		'外景，我们明天拍。',
		'5、他 不在 家 内',
		'五、他 不在 家 内',
	],
	...['第三章我还没看完。', '第三回我赢了！真好', '第二回合开始了。', '第二回合', '第三章A组先拍。', '第三章3天后拍。'],
	...['第三章，我还没看完。', '第三章,我还没看完。', '第三章……我还没看完。', '第三章、第四章都写完了。'],
	...['Page 3', 'Page 3: The kitchen', '第3页', '第3页 客厅'],
])('"%s" is only a line', (line) => {
	expect(readHeading(line)).toBeUndefined()
})

test.each([' ', '\t', '　', '_', '*', '* ', '#', '-', '1', '['])('a long row of "%s" holds nothing up', (sign) => {
	const row = sign.repeat(300_000)
	for (const line of [`A${row}b`, `INT${row}b`, `1、A${row}b`]) expect(readHeading(line)).toBeUndefined()
})

test.each<[heading: string, number: number | undefined]>([
	['第二十三集 灯塔', 23],
	['第一百零二章 门', 102],
	['EP03', 3],
	['EPISODE 4: PILOT', 4],
	['# Chapter 12', 12],
	['# 一个人', undefined],
])('"%s" is counted as %s', (heading, number) => {
	expect(readSections(`${heading}\nMara waits.`).map((section) => section.number)).toEqual([undefined, number])
})

test('a screenplay is cut at its headings; what stands before the first one belongs to its scene', () => {
	expect(blocksOf('', ' ')).toEqual([])
	expect(blocksOf('A ', '', ' b', 'Episode 2 recap')).toEqual([['scene', null, 'A\n\n b\nEpisode 2 recap', 0]])
	expect(blocksOf('Title', 'INT. A', 'EXT. B', 'b')).toEqual([
		['scene', 'INT. A', 'Title | ', 0],
		['scene', 'EXT. B', 'b', 0],
	])
	expect(blocksOf('# Prologue', 'a', '第三章 重逢', 'b')).toEqual([
		['episode', 'Prologue', 'a', 0],
		['chapter', '第三章 重逢', 'b', 0],
	])
	expect(
		blocksOf('# Film', '第一集', 'a', 'INT. ROOF - DAY', '第三章 重逢', '第一集', 'EP02', '## Cold open', 'c'),
	).toEqual([
		['episode', '第一集', '', 0],
		['scene', 'INT. ROOF - DAY', '# Film\n\na | 第三章 重逢\n第一集', 0],
		['episode', 'EP02', '', 1],
		['episode', 'Cold open', 'c', 2],
	])
})
