/*
 * Feeds whole screenplays to toDraft and compares the headings of the scenes and the titles of the
 * episodes that it finds. The samples mix real headings with lines that only look like them, such
 * as dialogue that mentions a scene or numbered sentences. A rule in the patterns for headings
 * that is too loose adds an entry, and one that is too strict loses one, so a change to those
 * patterns should be tried against all the samples.
 */
import { expect, test } from 'vitest'
import { toDraft } from './draft'

/** Screenplays in ten usual forms, each with the scenes that a reader would find. */
const SCREENPLAYS: Record<string, [text: string, scenes: string[], episodes?: string[]]> = {
	'a film in studio form': [
		`THE LIGHTHOUSE

Written by
Mei Tan

FADE IN:

INT. KITCHEN - NIGHT

MARA (40) counts the matches. Three. Two.

MARA
Scene 3 was the best night of my life.

EXT. CLIFF - CONTINUOUS

The wind takes her hat.

INT./EXT. CAR - DAY

She drives off. 3 days later the lamp goes out.

THE END`,
		['INT. KITCHEN - NIGHT', 'EXT. CLIFF - CONTINUOUS', 'INT./EXT. CAR - DAY'],
	],
	'a shooting script with numbers on both sides': [
		`1    INT. STATION - DAY    1
The train is late. 12 people wait.
2A   EXT. PLATFORM 9 - NIGHT   2A
JON
2. That's how many tickets I have.
3    INT STATION - NIGHT    3
Nobody.`,
		['INT. STATION - DAY', 'EXT. PLATFORM 9 - NIGHT', 'INT STATION - NIGHT'],
	],
	'an episode in markdown': [
		`# Salt

*by Jon Reed*

## EPISODE 1: PILOT

**INT. BARN - NIGHT**

A horse. **It looks at us.**

**EXT. FIELD - DAWN**

Episode 2 recap, says the radio.

## EPISODE 2: THE STORM

**INT. BARN - DAY**

The horse is gone.`,
		['INT. BARN - NIGHT', 'EXT. FIELD - DAWN', 'INT. BARN - DAY'],
		['EPISODE 1: PILOT', 'EPISODE 2: THE STORM'],
	],
	'a stage play': [
		`Scene 1: The garden

ANNA sits. Scene 2 follows at once, she thinks.

Scene 2

BEN
Act 3 scene 4 is where I always fall asleep.

SCENE 3 - INT. KITCHEN

They eat.`,
		['The garden', 'Scene 2', 'INT. KITCHEN'],
	],
	'notes in brackets': [
		`[INT. LIFT - DAY]
Two strangers.
[EXT. ROOF - DAY]
Act 1 of kindness: he gives her his coat.
(beat)
[INT. LIFT - NIGHT]
Alone.`,
		['INT. LIFT - DAY', 'EXT. ROOF - DAY', 'INT. LIFT - NIGHT'],
	],
	分场剧本: [
		`《灯塔》
编剧：林晚

人物：
陈默，四十岁，守塔人。

第一场 客厅 夜 内
陈默数着火柴。
陈默：第三场，我们输了。
第二场 码头 日 外
船来了。3天后，他们在夜里进了城内。
第三场 客厅 夜 内
灯灭了。`,
		['客厅 夜 内', '码头 日 外', '客厅 夜 内'],
	],
	带集号的剧本: [
		`第一集 灯塔
1-1 夜 内 客厅
人物：陈默
陈默：第二集我没看。
1-2 日 外 码头
△船来了。
第一集 完

第二集 归来
2-1 日内 客厅
林晚推开门。`,
		['夜 内 客厅', '日 外 码头', '日内 客厅'],
		['第一集 灯塔', '第二集 归来'],
	],
	用内景外景的剧本: [
		`内景：客厅 - 夜
陈默在等人。
外景，码头，日
林晚：外景，我们明天拍。
【内景 客厅 夜】
两个人都没说话。`,
		['内景：客厅 - 夜', '外景，码头，日', '内景 客厅 夜'],
	],
	只有编号的剧本: [
		`3、客厅 夜 内
陈默：一共两条：
1、不许开灯。
2、不许出声。
4、码头 日 外
第一场雨下了三天。
5. 客厅 清晨 内
天亮了。`,
		['客厅 夜 内', '码头 日 外', '客厅 清晨 内'],
	],
	写明场景的剧本: [
		`场景1：客厅 夜 内
陈默点灯。
场景2：码头
第三场戏我演得不好，他说。
场景3：灯塔 黄昏 外
灯亮了。`,
		['客厅 夜 内', '码头', '灯塔 黄昏 外'],
	],
}

test.each(Object.entries(SCREENPLAYS))('%s', (_, [text, headings, titles]) => {
	const { scenes, episodes } = toDraft(text)
	// Headings come without markup and scene numbers: "2A   EXT. PLATFORM 9 - NIGHT   2A" is
	// expected as "EXT. PLATFORM 9 - NIGHT". A heading that is nothing but its number stays whole,
	// as "Scene 2" does.
	expect(scenes.map(({ heading }) => heading)).toEqual(headings)
	// A sample without titles expects `undefined`, so `episodes` has to be missing there. An empty
	// list would fail.
	expect(episodes?.map(({ title }) => title)).toEqual(titles)
})
