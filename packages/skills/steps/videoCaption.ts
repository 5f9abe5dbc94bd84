/*
 * Builds the instruction for a text model that is to write one short on-screen caption. The kind
 * of caption comes from the options, from keywords in the prompt, or falls back to a title card,
 * so there is an instruction even for a prompt without keywords. Word limit and language are added
 * as constraints, and ctx receives the values that were really used.
 */
import { clamp } from '../clamp'
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * Rows are tried from the top: "name of the city" gives location, because city is tried before the
 * lower-third keyword name. The dot in lower.third matches a hyphen as well as a space, and
 * 第.{1,3}章 allows a chapter number of one to three characters, as in 第十二章.
 */
const CAPTION_KINDS = {
	'title-card': {
		instruction: 'A title card for the video, large type, holds for 2-3 seconds.',
		keywords: words('title card|title|opening|intro', '片头|片名|标题|开场'),
	},
	location: {
		instruction: "An on-screen location label: 'PLACE — REGION' or just 'PLACE'.",
		keywords: words('location|place|city|country|setting|where', '地点|地名|城市|国家|哪里'),
	},
	callout: {
		instruction: 'An on-screen callout pointing to a single element in the frame.',
		keywords: words('callout|highlight|annotation|note|label on', '标注|注释|高亮'),
	},
	chapter: {
		instruction: "A chapter mark: 'CHAPTER N — TITLE' or 'PART N — TITLE'.",
		keywords: words('chapter|part|section|episode', '章节|第.{1,3}[章集幕回]'),
	},
	'lower-third': {
		instruction: "A lower-third identification: 'NAME — ROLE'.",
		keywords: words('lower.third|identify|introduce|name', '人名条|介绍|姓名|名字|身份'),
	},
}

export const videoCaption = defineSkill({
	id: 'video-caption',
	name: 'Video Caption',
	description: 'Write short on-screen text (title card, location, lower-third).',
	modality: 'text',
	optionsFields: {
		kind: { kind: 'enum', values: valuesOf(CAPTION_KINDS), description: 'Kind of on-screen text.' },
		maxWords: { kind: 'number', min: 1, max: 20, default: 6, description: 'Cap on caption length.' },
		language: { kind: 'string', default: 'en', description: 'Output language (BCP-47 or plain name).' },
	},
	build:
		({ kind: chosen, maxWords = 6, language = 'en' }) =>
		({ prompt, ctx }) => {
			const kind = chosen ?? firstKeywordMatch(prompt, CAPTION_KINDS) ?? 'title-card'
			// The limit is held between 2 and 12, a narrower range than the option accepts: 1
			// becomes 2, and 20 becomes 12.
			const limit = clamp(maxWords, 2, 12)
			// The text ends with "Caption:" so that the model's answer continues right after it.
			const lines = [
				CAPTION_KINDS[kind].instruction,
				`Constraints: ≤ ${limit} words; legible in 2-3 seconds; no abbreviations, no marketing tone, no exclamation marks.`,
				`Output language: ${language}.`,
				'',
				`Source intent: ${prompt}`,
				'',
				'Caption:',
			]
			return {
				prompt: lines.join('\n'),
				ctx: { ...ctx, captionKind: kind, captionMaxWords: limit, captionLanguage: language },
			}
		},
})
