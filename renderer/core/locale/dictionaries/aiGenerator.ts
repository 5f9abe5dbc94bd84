/**
 * Gives the words of a dialog that turns a described idea into nodes and connections, each entry a
 * pair with Chinese first and English second. The index spreads this table into `texts`, and `as
 * const` makes each pair a fixed tuple of two, which the check there demands. No entry here has a
 * gap to fill. The numbered presets are whole example descriptions, so each translation must still
 * read as something a person could ask for.
 */
export const aiGenerator = {
	'aiGenerator.title': ['AI 生成器', 'AI generator'],
	'aiGenerator.subtitle': [
		'描述你的构想，自动在画布上生成节点和连线。',
		'Describe a system to auto-generate node topology on the canvas.',
	],
	'aiGenerator.label': ['你的构想', 'System architecture description'],
	'aiGenerator.placeholder': [
		'例如：一支 30 秒的城市夜骑短片，从出发到日出，5 个镜头…',
		'e.g. a 30-second film of a night ride through the city, from setting off to sunrise, in 5 shots…',
	],
	'aiGenerator.preset.label': ['或者从示例开始', 'Or pick a preset template'],
	'aiGenerator.preset.1': [
		'雨夜天台，两人对峙，随后转身离开，6 个镜头',
		'Rooftop on a rainy night, two people face off then turn and leave — 6 shots',
	],
	'aiGenerator.preset.2': [
		'30 秒咖啡品牌广告：从烘焙咖啡豆到喝下第一口',
		'30s coffee brand ad: from roasting the beans to the first sip',
	],
	'aiGenerator.preset.3': [
		'科幻短片开场：星舰穿越小行星带后迫降',
		'Sci-fi short open: starship weaves through an asteroid belt and crash-lands',
	],
	'aiGenerator.preset.4': [
		'纪录片小品：自然光下，老木匠的一天',
		"Documentary vignette: an old carpenter's day in natural light",
	],
	'aiGenerator.cancel': ['取消', 'Cancel'],
	'aiGenerator.generate': ['生成流程', 'Generate flow'],
	'aiGenerator.generating': ['生成中…', 'Generating…'],
	'aiGenerator.error.fallback': ['发生意外错误', 'An unexpected error occurred'],
} as const
