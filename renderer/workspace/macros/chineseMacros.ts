/**
 * Supplies the Chinese wording for the built-in templates, keyed by template id, and for
 * categories, keyed by the English name they are stored under. `macroIn` lays the words over a
 * template by position, because nodes and edges carry no ids here: the second pair goes to the
 * second node. A change to the order or number of a template's nodes therefore has to be repeated
 * here. An edge without a text gets an empty label, while a node without a pair would throw. An id
 * or category that has no entry keeps its stored texts.
 */
interface MacroWords {
	name: string
	description: string
	/**
	 * These take the place of the template's own tags, and `matchesMacro` searches them whatever
	 * the current language is.
	 */
	tags: string[]
	/** Of each node, in the template's order. */
	nodes: readonly (readonly [label: string, description: string])[]
	/** Of each edge, likewise. */
	edges: readonly string[]
}

/** What the built-in templates and what they put on the canvas are called. */
export const CHINESE_MACROS: Readonly<Record<string, MacroWords>> = {
	'macro-short-video': {
		name: 'AI 短视频全流程',
		description: '从剧本分镜、关键帧生成、动态视频到双轨混音，一键铺好整条短视频流程。',
		tags: ['短视频', 'FLUX.1', 'Luma', 'TTS', '全流程'],
		nodes: [
			['剧本与分镜提示词', '提取核心场景：赛博朋克城市的落日光线 + 高科技控制室'],
			['FLUX.1-schnell 关键帧', '模型：FLUX.1-schnell | 16:9 4K 高清参考帧'],
			['云希旁白配音轨', '音色：云希（温暖男声）| 语速 1.0x'],
			['Luma Dream Machine 动态生成', '运动强度：85% | 镜头推近'],
			['4K 电影分镜合成轨', '合成 1 条视频轨 + 1 条音频轨 | 自动对齐'],
		],
		edges: ['注入提示词', '对白文本', '参考关键帧', '视频轨', '音频轨'],
	},
	'macro-cyberpunk-worldbuilding': {
		name: '赛博朋克概念设计（世界观）',
		description: '以导演视角定义场景，衍生高空城市和人物的多张概念图，并归档到素材库。',
		tags: ['概念设计', '赛博朋克', '素材归档', '导演模式'],
		nodes: [
			['高空天际线', 'FLUX.1 | 16:9 4K 全景'],
			['黑客主角概念图', 'FLUX.1 | 3:4 人像特写'],
			['霓虹 LUT 与风格素材库', '已归档 18 份 4K 视觉素材'],
		],
		edges: ['存入素材库', '存入素材库'],
	},
	'macro-audiobook-engine': {
		name: '多音色有声书',
		description: '解析小说对白，分给男声（云希）和女声（晓晓），再叠加烘托情绪的背景音乐。',
		tags: ['有声书', '多音色 TTS', '混音', '播客生成'],
		nodes: [
			['小说章节拆分', '提取【旁白】和【男女主角对白】'],
			['男主角 / 旁白音色（云希 温暖）', 'Azure Neural TTS | 1.0x'],
			['女主角对白音色（晓晓 柔和）', 'Azure Neural TTS | 1.05x'],
			['悬疑 / 情绪背景音乐混音轨', '音量：-14dB 淡入淡出'],
		],
		edges: ['旁白文本', '女主角对白', '主音轨', '副音轨'],
	},
	'macro-agent-workflow': {
		name: '智能体决策与 RAG 推理',
		description: '结构化的智能体流程：意图安全校验 → Gemini Pro 推理 → 向量数据库检索 → JSON 输出。',
		tags: ['智能体', 'Gemini Pro', 'RAG', '向量数据库'],
		nodes: [
			['用户意图分类与防护', '意图判断和安全过滤规则'],
			['Gemini Pro 深度推理', '温度：0.2 | 系统上下文'],
			['向量知识库 RAG 检索', 'PGVector / Cloud SQL 512 维'],
			['结构化 JSON 输出', '输出已按模式校验'],
		],
		edges: ['系统提示词', '向量查询', '推理结果', '上下文关联'],
	},
}

/** Templates are stored with the English ones. */
export const CHINESE_CATEGORIES: Readonly<Record<string, string>> = {
	'Custom Macros': '自定义模板',
	'AI Short Video': 'AI 短视频',
	Storytelling: '故事创作',
	'Audio & Voice': '音频与配音',
	'Agent Workflows': '智能体流程',
	Custom: '自定义',
}
