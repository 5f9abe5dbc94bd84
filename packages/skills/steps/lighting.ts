/*
 * Puts a description of the light before a video prompt, built from up to three independent parts:
 * where the light comes from, its colour, and what floats in the air. Each part is taken from its
 * option or, failing that, from the prompt's words, and is left out if neither names one. There
 * are no defaults here, so a prompt that says nothing about light passes unchanged. The decisions
 * are stored together in `ctx.lighting`.
 */
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * 日光 (daylight) doesn't count in 日光灯, a fluorescent tube, which the temperature table lists under
 * `fluorescent`. Otherwise an office lamp would be described as window light.
 */
const LIGHT_SOURCES = {
	practical: {
		what: 'a visible practical lamp (table lamp, street light, indicator)',
		why: 'interiors, intimacy, motivated source the audience can see',
		example: 'warm practical lamp from frame left, blue moonlight rim on shoulders',
		keywords: words('practical|lamp|street.?light|candle|lantern|indicator', '台灯|路灯|街灯|吊灯|灯泡|灯笼|蜡烛|烛光'),
	},
	window: {
		what: 'soft window light, motivated from off-frame',
		why: 'naturalism, food, lifestyle — large soft source with bounce',
		example: 'large soft window light from right, gentle bounce on the plate',
		keywords: words('window|skylight|natural daylight|sunlight', '窗|日光(?!灯)|阳光|自然光'),
	},
	rim: {
		what: 'rim light separating subject from background',
		why: 'edge separation, hair/silhouette readability',
		example: 'rim light from behind camera-right, cool white, sharp edge',
		keywords: words('rim|backlight|separation|hairlight|edgelight', '轮廓光|逆光|背光|边缘光'),
	},
	hard: {
		what: 'hard, directional light, graphic shadows',
		why: 'noir, harsh sun, graphic compositions, dramatic contrast',
		example: 'hard single-source daylight from above, sharp shadow under the chin',
		keywords: words('hard|graphic|shadow|noir|harsh|direct sun', '硬光|强光|影子|阴影|烈日|直射'),
	},
	soft: {
		what: 'large, soft, diffuse light',
		why: 'beauty, skin, product, children, family — no harsh specular',
		example: 'soft octabox from camera-front, no specular glare, smooth skin transition',
		keywords: words('soft|diffuse|beauty|octabox|beauty dish|product shot', '柔光|柔和|漫射|产品照'),
	},
	moving: {
		what: 'light source that changes during the shot',
		why: 'reveal, time passing, action-triggered change (door opens, lightning)',
		example: 'door crack opens, thin white beam widens across dust in air',
		keywords: words(
			'moving light|changing light|reveal|light changes|door opens|lightning',
			'光线变化|光影流动|门打开|闪电',
		),
	},
}

/**
 * Searched apart from the sources, so one phrase can settle both: 烛光 with 温暖 gives a practical
 * lamp and the tungsten colour.
 */
const COLOR_TEMPERATURES = {
	tungsten: {
		text: 'warm tungsten (~3200K), amber-orange, intimate',
		keywords: words('tungsten|warm|amber|incandescent|3200', '钨丝灯|白炽灯|暖光|暖色|温暖|琥珀'),
	},
	moonlight: {
		text: 'cool moonlight (~7000K), blue-silver, nocturnal',
		keywords: words('moonlight|cool|blue|night|7000', '月光|月色|冷光|冷色|蓝色|夜晚|夜色|深夜'),
	},
	fluorescent: {
		text: 'green-tinted fluorescent, institutional, sterile',
		keywords: words('fluorescent|green|institutional|office', '荧光灯|日光灯|绿色|办公室'),
	},
	sodium: {
		text: 'sodium streetlight, deep orange, urban night',
		keywords: words('sodium|orange street|urban night|deep orange', '钠灯|橙色(?:路灯|街灯)|深橙色'),
	},
	overcast: {
		text: 'neutral overcast daylight (~6500K), even, no warm/cool bias',
		keywords: words('overcast|neutral|even|soft daylight|6500', '阴天|多云|中性光|均匀'),
	},
}

/**
 * The lookarounds keep compounds apart: 烟雾 is left to `smoke` instead of `mist`, 雾面 means a matte
 * surface, and 雨林 (rainforest) doesn't make it rain.
 */
const ATMOSPHERES = {
	mist: {
		sentence: 'visible mist drifts through the key beam, light scatters volumetrically',
		keywords: words('mist|fog|haze', '(?<!烟)雾(?!面)|霾'),
	},
	dust: {
		sentence: 'dust motes float in the key beam, visible only where light hits them',
		keywords: words('dust|motes|particles', '灰尘|尘埃|尘土|沙尘|微粒'),
	},
	rain: {
		sentence: 'rain streaks diagonally across backlight, droplets catch the key',
		keywords: words('rain|wet|puddle|drizzle', '雨(?!林)|湿漉|积水|水洼'),
	},
	smoke: {
		sentence: 'smoke trails catch the rim light, curls through the frame',
		keywords: words('smoke|incense|atmosphere', '烟雾|浓烟|炊烟|青烟|香火'),
	},
}

export const lighting = defineSkill({
	id: 'lighting',
	name: 'Lighting',
	description: 'Append physical-light vocabulary (light source + color temperature + atmosphere).',
	modality: 'video',
	attribution: 'After the way gaffers plan light: its source, its colour, and the air that it goes through.',
	optionsFields: {
		source: { kind: 'enum', values: valuesOf(LIGHT_SOURCES), description: 'Where the key light comes from.' },
		temperature: {
			kind: 'enum',
			values: valuesOf(COLOR_TEMPERATURES),
			description: 'Colour temperature of the light.',
		},
		atmosphere: {
			kind: 'enum',
			values: [...valuesOf(ATMOSPHERES), 'none'],
			description: 'Particulate the light travels through.',
		},
	},
	build:
		(chosen) =>
		({ prompt, ctx }) => {
			// The three searches don't affect each other. "A candle in the rain" yields the source
			// `practical` and the atmosphere `rain`, while the temperature stays undefined.
			const source = chosen.source ?? firstKeywordMatch(prompt, LIGHT_SOURCES)
			const temperature = chosen.temperature ?? firstKeywordMatch(prompt, COLOR_TEMPERATURES)
			// `none` is a value of its own: `??` keeps it, so the prompt isn't searched and a
			// mention of fog adds no mist. Leaving the option out does start the search.
			const atmosphere = chosen.atmosphere ?? firstKeywordMatch(prompt, ATMOSPHERES)

			const lines: string[] = []
			// The source is the one part that adds two lines, the description and a sample
			// phrasing.
			if (source) {
				const { what, why, example } = LIGHT_SOURCES[source]
				lines.push(`Lighting: ${what} (use: ${why}).`, `Example phrasing: "${example}"`)
			}
			if (temperature) lines.push(`Color temperature: ${COLOR_TEMPERATURES[temperature].text}.`)
			// `none` has no entry in `ATMOSPHERES`, so it must be ruled out before the lookup;
			// reading `sentence` from a missing entry would throw.
			if (atmosphere && atmosphere !== 'none') lines.push(`${ATMOSPHERES[atmosphere].sentence}.`)
			// Nothing to say about light, so the prompt keeps its form without the "Subject:"
			// label. Setting `lighting` to undefined also replaces a value that an earlier step
			// may have left in `ctx`. An atmosphere of `none` on its own ends here too.
			if (lines.length === 0) return { prompt, ctx: { ...ctx, lighting: undefined } }
			// Null stands for a part that neither an option nor the prompt decided, which keeps it
			// distinct from an atmosphere of `none`.
			const decided = { source: source ?? null, temperature: temperature ?? null, atmosphere: atmosphere ?? null }
			// The light comes first and the original prompt last, after a blank line. For the
			// candle in the rain that makes three lines of light, the gap and the subject.
			return { prompt: [...lines, '', `Subject: ${prompt}`].join('\n'), ctx: { ...ctx, lighting: decided } }
		},
})
