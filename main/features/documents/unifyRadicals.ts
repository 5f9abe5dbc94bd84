/** Pairs of a radical and its character. Most of these radicals aren't replaced by `normalize('NFKC')`. */
const RADICALS =
	'⺂乛⺃乚⺅亻⺉刂⺋㔾⺎兀⺏尣⺐尢⺒巳⺓幺⺔彑⺕彐⺖忄⺘扌⺙攵⺛旡⺞歺⺟母⺠民⺡氵⺣灬⺤爫⺦丬⺨犭⺫罒⺭礻⺯糹⺰纟⺱罓⺳㓁⺹耂⺺肀⺾艹⻁虎⻂衤⻃覀⻅见⻆角⻈讠⻉贝⻋车⻌辶⻐钅⻑長⻒镸⻓长⻔门⻖阝⻘青⻙韦⻚页⻛风⻜飞⻝食⻟飠⻠饣⻢马⻣骨⻤鬼⻥鱼⻦鸟⻧卤⻨麦⻩黄⻪黾⻫斉⻬齐⻮齿⻯竜⻰龙⻱龜⻲亀⻳龟'

const characterOf = new Map(RADICALS.match(/../gu)!.map((pair) => [pair[0]!, pair[1]!]))

/**
 * Replaces radicals by characters, such as ⼀ by 一 and ⻔ by 门. PDFs that were printed by browsers may contain radicals,
 * which look the same but aren't found by a search.
 */
export const unifyRadicals = (text: string): string =>
	text.replace(
		/[\u2e80-\u2fdf\uf900-\ufaff\u{2f800}-\u{2fa1f}]/gu,
		(radical) => characterOf.get(radical) ?? radical.normalize('NFKC'),
	)
