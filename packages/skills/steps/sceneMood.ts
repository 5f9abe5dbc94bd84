/*
 * Adds two lines below an image prompt: the name of a mood and its palette. The mood comes from
 * the options, else from the first table row whose keywords occur in the prompt, else it is
 * natural, so the text is extended even when nothing matches. The mood used is also stored in ctx.
 */
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * Row order decides between moods: "a neon street at night" gives blue-hour, because night is
 * tried before neon. The keys are also the option's values.
 */
const MOODS = {
	'golden-hour': {
		palette: 'amber 38° / 18%, deep ochre 30° / 14%, warm shadow 25° / 8%',
		keywords: words(
			'golden hour|sunset|sunrise|amber|warm|dawn|dusk',
			'黄金时刻|日落|夕阳|落日|晚霞|日出|朝阳|黎明|黄昏|傍晚|琥珀|温暖|暖色|暖光',
		),
	},
	'blue-hour': {
		palette: 'twilight blue 240° / 22%, indigo 260° / 18%, slate 220° / 12%',
		keywords: words(
			'blue hour|twilight|cold|night|moonlit|nocturnal',
			'蓝调时刻|暮色|寒冷|冷色|冷光|夜晚|夜色|夜景|深夜|月光|月色',
		),
	},
	noir: {
		palette: 'near-black 0° / 0%, charcoal 0° / 0%, hard white 0° / 0% — monochrome',
		keywords: words(
			'noir|dark|gritty|hard contrast|monochrome|shadowy',
			'黑色电影|黑暗|昏暗|阴暗|粗粝|黑白|单色|高反差|强对比',
		),
	},
	pastel: {
		palette: 'powder pink 350° / 8%, sky 200° / 8%, mint 150° / 8% — even value',
		keywords: words('pastel|soft|gentle|low contrast|muted|fairy', '粉彩|柔和|轻柔|淡雅|低对比|童话'),
	},
	neon: {
		palette: 'magenta 320° / 90% paired with cyan 180° / 90%, deep base 250° / 30%',
		keywords: words('neon|cyberpunk|fluorescent|vivid|saturated|electric|glow', '霓虹|赛博朋克|荧光|鲜艳|高饱和|发光'),
	},
	natural: {
		palette: 'terracotta 25° / 18%, olive 90° / 14%, cream 60° / 8%',
		keywords: words('natural|earthy|organic|forest|outdoor|rural', '自然|大地色|森林|树林|户外|乡村|田园'),
	},
}

export const sceneMood = defineSkill({
	id: 'scene-mood',
	name: 'Scene Mood',
	description: 'Append a mood-driven color direction (golden-hour / noir / neon / …).',
	modality: 'image',
	optionsFields: {
		mood: { kind: 'enum', values: valuesOf(MOODS), description: 'Mood driving the colour direction.' },
	},
	build:
		({ mood: chosen }) =>
		({ prompt, ctx }) => {
			// The last fallback keeps mood defined, which the palette lookup below relies on.
			const mood = chosen ?? firstKeywordMatch(prompt, MOODS) ?? 'natural'
			return {
				prompt: [prompt, `Mood: ${mood}.`, `Palette direction: ${MOODS[mood].palette}.`].join('\n'),
				ctx: { ...ctx, sceneMood: mood },
			}
		},
})
