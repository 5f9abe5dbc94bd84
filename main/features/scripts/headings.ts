/** A line of a screenplay that begins a scene, an episode, a chapter or another titled section. */
export interface Heading {
	kind: 'scene' | 'episode' | 'chapter' | 'title'
	/** The heading without markup. The number of a scene is left out too, unless the heading says nothing else. */
	text: string
}

/** Longer lines are mostly text. They only count as headings if they have a clear sign, such as "INT." or "#". */
const LONGEST = 60
const NUMERAL = '[0-9０-９零一二三四五六七八九十百]'
const GAP = String.raw`[\s:：、,，.．·\-–—|】\]）)]`
const MARKDOWN = /^#{1,6}[ \t]+(.+)$/
/**
 * "第三章重逢" and "第三章、谁是凶手？", but neither "第二回合" nor sentences such as "第三章我还没看完。" and
 * "第三章、第四章都写完了。".
 */
const CHAPTER = new RegExp(`^第${NUMERAL}+(?:章|回(?!合))(?!(?:[\\p{L}\\p{N},，…]|、第).*[。！？])`, 'u')

export function readHeading(line: string): Heading | undefined {
	const title = MARKDOWN.exec(line.trimEnd())?.[1]
	const text = withoutMarks(title ?? line)
	const scene = sceneHeading(text)
	if (scene !== undefined) return { kind: 'scene', text: scene }
	if (isEpisode(text)) return { kind: 'episode', text }
	if (title !== undefined) return { kind: 'title', text }
	return CHAPTER.test(text) ? { kind: 'chapter', text } : undefined
}

const AROUND = /^(?:【([^【】]*)】|\[([^[\]]*)\]|\(([^()]*)\)|（([^（）]*)）)$/

// The lookbehinds here and below are for speed. Without them, a search would start anew at each character of a long row
// of spaces or marks, and take minutes.
const MARKS = /^[*_~`\s]+|(?<![*_~`\s])[*_~`\s]+$/g
/** The number of a scene, as in "INT. KITCHEN #12#". */
const SCENE_NUMBER = /(?<!\s)\s*#[\w.-]+#$/

/** Removes markup and brackets around a line, as in "**INT. KITCHEN**" and "【内景 客厅 夜】". */
function withoutMarks(line: string): string {
	const bare = line.replace(MARKS, '').replace(SCENE_NUMBER, '').replace(MARKS, '')
	const [, ...inner] = AROUND.exec(bare) ?? []
	const text = inner.find((part) => part !== undefined)
	return text === undefined ? bare : withoutMarks(text)
}

const isInCapitals = (line: string): boolean => /[A-Z]/.test(line) && !/[a-z]/.test(line)
const isSentence = (line: string): boolean => /[。！？!?；;…，].|[。！？!?；;….”"]$/.test(line)

const EPISODE = new RegExp(
	`^(?:(?:ep|episode)\\s*\\d+|act\\s*${NUMERAL}+|第${NUMERAL}+[部幕卷话篇集])(?:(${GAP}+)(.+))?$`,
	'i',
)
const ITS_END = /^(?:完|终|剧终|全剧终|结束|完结|end|ends|the end)$/i

/** "第一集 灯塔" and "EPISODE 1: PILOT", but neither "Episode 2 recap" nor "第一集 完". */
function isEpisode(line: string): boolean {
	const [whole, gap = '', title] = EPISODE.exec(line) ?? []
	if (whole === undefined || title === undefined) return whole !== undefined
	if (line.length > LONGEST || ITS_END.test(title) || isSentence(gap.trim() + title) || title.includes('：'))
		return false
	return gap.trim() !== '' || line.startsWith('第') || isInCapitals(line)
}

const MARKED =
	/^(?:int\.(?:\s*\/\s*ext\.)?|ext\.(?:\s*\/\s*int\.)?|int\/ext\.|ext\/int\.|est\.|i\/e|[内外]{1,2}景)[.\s]+./i
const MARKED_IN_CAPITALS = /^(?:INT|EXT|INT\/EXT|EXT\/INT|INTERIOR|EXTERIOR)[\s:–—-].*[A-Z]/
const MARKED_IN_CHINESE = /^[内外]{1,2}景[：:，,、·–—-]+\s*./

const isMarked = (line: string): boolean =>
	MARKED.test(line) ||
	(MARKED_IN_CAPITALS.test(line) && isInCapitals(line)) ||
	(MARKED_IN_CHINESE.test(line) && !/[。！？!?…”]/.test(line))

/** Shooting scripts number their scenes, some on both sides: "12A INT. HOUSE - DAY 12A", "1-3 夜 内 客厅", "一、客厅 内 夜". */
const COUNTED = new RegExp(
	`^[（(]?([a-z]?${NUMERAL}+[a-z]?(?:[-－–.]${NUMERAL}+[a-z]?)*)(?:[.．、:：)）]\\s*|\\s+)(.+)$`,
	'i',
)
/** "第三场 客厅", "场景3：客厅", "SCENE 3 - KITCHEN" */
const NAMED = new RegExp(
	`^[【[（(]?(?:(?:第${NUMERAL}+集\\s*)?第\\s*${NUMERAL}+\\s*场[戏景]?|场[景次]?\\s*${NUMERAL}+|scene\\s+\\d+[a-z]?)(?:(${GAP}+)(.*))?$`,
	'i',
)

/** The `Heading.text` of a scene's heading. `undefined` if the line isn't such a heading. */
function sceneHeading(line: string): string | undefined {
	if (isMarked(line)) return line
	const [, number = '', counted = ''] = COUNTED.exec(line) ?? []
	const rest = counted.replace(new RegExp(`(?<!\\s)\\s+${number}\\.?$`, 'i'), '')
	if (isMarked(rest)) return rest
	if (line.length > LONGEST) return undefined
	const { place, time } = settingIn(rest)
	if (place && time) return rest

	const [whole, gap = '', said] = NAMED.exec(line) ?? []
	if (whole === undefined || !said) return whole
	if (isMarked(said)) return said
	// Sentences such as "Scene 3 was the best" and "第三场，我们输了" aren't headings.
	if (gap.trim() === '' && /^[a-z]/.test(said)) return undefined
	const setting = settingIn(said)
	return setting.place || setting.time || !isSentence(gap.trim() + said) ? said : undefined
}

const TIMES =
	'日|夜|晨|晚|昏|清晨|早晨|早上|凌晨|黎明|拂晓|上午|中午|正午|下午|午后|傍晚|黄昏|晚上|夜晚|深夜|午夜|白天|日景|夜景'
const TIME = new RegExp(`^(?:${TIMES}|day|night|dawn|dusk|morning|noon|afternoon|evening|midnight)$`, 'i')
const PLACE = /^(?:[内外]{1,2}景?|室[内外]|int|ext)$/i
const BOTH = /^(?:[日夜晨晚昏][内外]|[内外][日夜晨晚昏])景?$/

/** Whether single words of the text say that the scene is inside or outside, and at what time it plays. */
function settingIn(text: string): { place: boolean; time: boolean } {
	// English sentences contain such words too, so text with lower-case letters is only split at punctuation.
	const gaps = /[a-z]/.test(text) ? /[,./()–—-]+/ : /[\s:：、,，.．。·|/／()（）–—-]+/
	const words = text.split(gaps).map((word) => word.trim())
	const isBoth = words.some((word) => BOTH.test(word))
	return {
		place: isBoth || words.some((word) => PLACE.test(word)),
		time: isBoth || words.some((word) => TIME.test(word)),
	}
}
