import { expect, test } from 'vitest'
import { parseSceneHeading, splitScript } from './splitScript'

const blocksOf = (...lines: string[]) =>
	splitScript(lines.join('\r\n')).map(({ kind, heading, body, epIndex }) => [kind, heading, body, epIndex])

test.each<[line: string, heading: string, location: string | null, timeOfDay: string | null]>([
	['INT. KITCHEN - NIGHT', 'INT. KITCHEN - NIGHT', 'KITCHEN', 'NIGHT'],
	['  int./ext. car – day  ', 'int./ext. car – day', 'car', 'day'],
	['EXT. MAIN-STREET - DAY', 'EXT. MAIN-STREET - DAY', 'MAIN', 'STREET - DAY'],
	['内景 客厅 — 夜', '内景 客厅 — 夜', '客厅', '夜'],
	['INT. HOUSE -', 'INT. HOUSE -', 'HOUSE', ''],
	['I/E. CAR', 'I/E. CAR', 'CAR', null],
	['2 INT. HOUSE - DAY 2', 'INT. HOUSE - DAY', 'HOUSE', 'DAY'],
	['12A. EXT. GATE 12 - DAY    12A', 'EXT. GATE 12 - DAY', 'GATE 12', 'DAY'],
	['第十二场 外景 码头 - 黎明', '外景 码头 - 黎明', '码头', '黎明'],
	['3、内景 客厅', '内景 客厅', '客厅', null],
	['INT.HOUSE', 'INT.HOUSE', null, null],
	['12 interesting things', '12 interesting things', null, null],
])('the heading "%s"', (line, heading, location, timeOfDay) => {
	expect(parseSceneHeading(line)).toEqual({ heading, location, timeOfDay })
})

test('a screenplay is cut at its headings; what stands before the first one is kept', () => {
	expect(blocksOf('', ' ')).toEqual([])
	expect(blocksOf('A ', '', ' b', 'Episode 2 recap')).toEqual([['scene', null, 'A\n\n b\nEpisode 2 recap', 0]])
	expect(blocksOf('Title', 'INT. A', 'EXT. B', 'b')).toEqual([
		['scene', null, 'Title', 0],
		['scene', 'INT. A', '', 0],
		['scene', 'EXT. B', 'b', 0],
	])
	expect(blocksOf('# Prologue', 'a', '第三章 重逢', 'b')).toEqual([
		['episode', 'Prologue', 'a', 0],
		['chapter', '第三章 重逢', 'b', 0],
	])
	expect(blocksOf('第一集', 'a', 'INT. ROOF - DAY', '第三章 重逢', 'EP02', '## Cold open', 'c')).toEqual([
		['episode', '第一集', 'a', 0],
		['scene', 'INT. ROOF - DAY', '第三章 重逢', 0],
		['episode', 'EP02', '', 1],
		['episode', 'Cold open', 'c', 2],
	])
})
