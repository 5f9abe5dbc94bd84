/**
 * Holds the Chinese wording of the skills and their options as one constant table, without any
 * logic. A text is found in steps: the skill's id leads to its entry, the option's name to a
 * tuple, and the option's value to a label in the tuple's last part. For example, `motion`, then
 * `beat`, then `setup` leads to 铺垫. The keys are plain strings to the compiler, so a misspelt or
 * forgotten one isn't reported; it just finds nothing at run time.
 */
type ValueNames = Readonly<Record<string, string>>
/**
 * The position gives a text its meaning: the label of the option, then its explanation, then the
 * labels of its values. The first two are both strings, so swapping them by mistake still
 * compiles. The third part is left out where there are no named values to translate, as for
 * `count` and `fps`, so code that reads it must expect `undefined`. Where it is present, its keys
 * are the raw values and its entries are what people read: under `focus`, the value `mixed` is
 * shown as 兼顾.
 */
type OptionTexts = readonly [name: string, description: string, values?: ValueNames]

/**
 * Options are nested under their skill because the same option name can need other words
 * elsewhere. `durationSec` is the length of a shot in `motion` but of the whole film in
 * `outfit-transition`, and `style` is a type of picture in `enhance-prompt` but a set of camera
 * terms in `cinematic-style`. A label can be reworded freely, whereas a key has to stay equal to
 * the id, option name or value that it translates. Keys with a hyphen or a leading digit, such as
 * '3d-prompt', need quotes.
 */
export interface SkillTexts {
	name: string
	/**
	 * Some explanations quote a label, and both have to be changed together: the one of `style` in
	 * `enhance-prompt` quotes 自动, the label of `auto`, and the one of `mechanism` quotes the start
	 * of the label of `M13`. Others tell the user how to fill in a field, so they must keep up
	 * with what the skill accepts. `switchTimes` asks for one time fewer than there are looks, so
	 * its example of three times, 1.10,2.35,3.60, fits four looks.
	 */
	description: string
	/** The keys are the names of the options. */
	options: Readonly<Record<string, OptionTexts>>
}

/** The Chinese texts for users, by skill id. The skills' own texts are in English. */
export const CHINESE_SKILLS: Readonly<Record<string, SkillTexts>> = {
	brainstorming: {
		name: '头脑风暴',
		description: '把一句话的想法扩展成 3 个备选方向，并说明各自的取舍。',
		options: {
			count: ['方向数量', '要给出几个方向。'],
			focus: [
				'侧重',
				'方向偏稳妥还是偏大胆。',
				{ 'more-grounded': '更稳妥', 'more-imaginative': '更大胆', mixed: '兼顾' },
			],
		},
	},
	'design-brief': {
		name: '创意简报',
		description: '把随手写下的需求整理成场景、受众、调性和限制。',
		options: { depth: ['详细程度', '简报写得多细。', { short: '简短', standard: '标准', thorough: '详尽' }] },
	},
	'enhance-prompt': {
		name: '润色提示词',
		description: '为简单的提示词补充媒介、构图和质感描述。',
		options: {
			style: [
				'画面类型',
				'指定画面类型；「自动」会根据提示词判断。',
				{
					auto: '自动',
					photograph: '摄影',
					illustration: '插画',
					'ui-mockup': '界面设计稿',
					icon: '图标',
					painting: '绘画',
				},
			],
			aspect: ['画幅比例', '写进提示词的画幅比例，例如 16:9。留空则不写。'],
			withNegativeAspects: ['注明要避免的内容', '在末尾加上一行该类型应避免的内容。'],
		},
	},
	'scene-categories': {
		name: '场景类型',
		description: '补充对应场景的镜头语言，例如人物、环境、动作。',
		options: {
			category: [
				'类型',
				'使用哪一类场景的镜头语言。',
				{
					'cinematic-shot': '电影镜头',
					character: '人物',
					environment: '环境',
					action: '动作',
					'still-life': '静物',
					abstract: '抽象',
				},
			],
			withNegativeAspects: ['注明要避免的内容', '在末尾加上一行该类型应避免的内容。'],
		},
	},
	'scene-mood': {
		name: '画面氛围',
		description: '用氛围决定色彩走向，例如黄金时刻、黑色电影、霓虹。',
		options: {
			mood: [
				'氛围',
				'决定色彩走向的氛围。',
				{
					'golden-hour': '黄金时刻',
					'blue-hour': '蓝调时刻',
					noir: '黑色电影',
					pastel: '柔和粉彩',
					neon: '霓虹',
					natural: '自然',
				},
			],
		},
	},
	'cinematic-style': {
		name: '电影风格',
		description: '补充镜头、画幅和运动描述，例如 35mm 变形宽银幕、航拍。',
		options: {
			style: [
				'风格',
				'使用哪一套镜头、画幅和运动描述。',
				{
					'35mm-anamorphic': '35mm 变形宽银幕',
					handheld: '手持',
					drone: '航拍',
					'static-tripod': '固定机位',
					'found-footage': '伪纪录片',
					'anime-cel': '赛璐璐动画',
				},
			],
		},
	},
	'video-prompt': {
		name: '镜头设计',
		description: '像导演和摄影指导那样设计镜头：景别、角度、镜头、支撑、运动、与主体的关系，以及不可改变的细节。',
		options: {
			shotSize: [
				'景别',
				'从大远景到大特写。',
				{ EWS: '大远景', WS: '全景', MS: '中景', MCU: '中近景', CU: '特写', ECU: '大特写' },
			],
			lens: [
				'镜头',
				'焦距及其景深特点。',
				{
					'24mm-wide': '24mm 广角',
					'35mm-natural': '35mm 自然视角',
					'50mm-portrait': '50mm 人像',
					'85mm-shallow': '85mm 浅景深',
					macro: '微距',
				},
			],
			angle: [
				'角度',
				'相对主体的机位高度和方向。',
				{ 'eye-level': '平视', low: '仰拍', high: '俯拍', overhead: '顶拍', profile: '侧面', 'over-shoulder': '过肩' },
			],
			support: [
				'支撑方式',
				'摄影机架在什么上。',
				{
					'locked-off': '锁定机位',
					handheld: '手持',
					slider: '滑轨',
					dolly: '轨道车',
					crane: '摇臂',
					drone: '无人机',
					gimbal: '稳定器',
				},
			],
			movement: [
				'运镜',
				'镜头中摄影机如何运动。',
				{
					'push-in': '推近',
					'pull-back': '拉远',
					lateral: '横移',
					orbit: '环绕',
					pan: '左右摇',
					tilt: '上下摇',
					pedestal: '垂直升降',
					'crane-up': '摇臂上升',
					reveal: '揭示',
					'rack-focus': '移焦',
				},
			],
			relation: [
				'与主体的关系',
				'摄影机如何对待主体。',
				{
					follows: '跟随',
					leads: '引领',
					discovers: '发现',
					holds: '停留',
					observes: '旁观',
					'blocks-with': '配合走位',
				},
			],
			anchors: [
				'保持不变',
				'画面之间不可改变的细节。',
				{
					face: '面部',
					hands: '手部',
					logo: '标志',
					text: '文字',
					'product-shape': '产品外形',
					wardrobe: '服装',
					'prop-position': '道具位置',
				},
			],
			fps: ['帧率', '每秒帧数。'],
			withAvoidList: ['加上避免清单', '在末尾列出专业上应避免的空泛说法，例如「电影感」「史诗」。'],
		},
	},
	lighting: {
		name: '布光',
		description: '补充真实的光线描述：光源、色温和空气感。',
		options: {
			source: [
				'主光源',
				'主光从哪里来。',
				{ practical: '场景内灯具', window: '窗光', rim: '轮廓光', hard: '硬光', soft: '柔光', moving: '移动光' },
			],
			temperature: [
				'色温',
				'光线的冷暖。',
				{ tungsten: '钨丝灯', moonlight: '月光', fluorescent: '荧光灯', sodium: '钠灯', overcast: '阴天' },
			],
			atmosphere: ['空气感', '光线穿过的介质。', { mist: '薄雾', dust: '尘埃', rain: '雨', smoke: '烟', none: '无' }],
		},
	},
	motion: {
		name: '动作节奏',
		description: '补充符合物理的动作描述，并把时间分成三拍：主体、力度和时机。',
		options: {
			subject: ['运动主体', '什么在动。', { actor: '人物', object: '物体', environment: '环境' }],
			force: [
				'力度',
				'动作有多大力度。',
				{ still: '静止', gentle: '轻柔', moderate: '适中', forceful: '有力', extreme: '剧烈' },
			],
			beat: [
				'节拍',
				'这个镜头是三拍中的哪一拍。',
				{ setup: '铺垫', action: '动作', resolution: '收尾', single: '一镜完成' },
			],
			durationSec: ['时长（秒）', '镜头的总时长。'],
		},
	},
	'source-look': {
		name: '拍摄质感',
		description: '让画面像是用某种方式拍下的，例如手机随拍、直播、监控、老胶片、棚拍广告。',
		options: {
			look: [
				'质感',
				'画面看起来由什么拍成。',
				{
					'phone-ugc': '手机随拍',
					livestream: '直播',
					security: '监控',
					'vintage-film': '老胶片',
					'studio-commercial': '棚拍广告',
				},
			],
		},
	},
	'outfit-transition': {
		name: '换装转场',
		description: '同一个人、同一场景，在定好的时刻换装，每次换装都由一个看得见的动作带出。',
		options: {
			mechanism: [
				'换装方式',
				'用什么画面事件带出换装。「贴纸飞入」需要 7 套造型和 6 张人物参考图，每套服装一张。',
				{
					M1: '光晕扩散',
					M2: '衣袖或裙摆扫过',
					M3: '转身换装',
					M4: '丝带缠绕',
					M5: '折扇扫过',
					M6: '花瓣或水墨迸散',
					M7: '镜中先变',
					M8: '衣料涟漪',
					M9: '色带扫过',
					M10: '踩点动作',
					M11: '轻触饰品',
					M12: '绣纹生长',
					M13: '贴纸飞入（六人拼贴）',
				},
			],
			looks: ['造型数量', '同一个人一共有几套造型。'],
			durationSec: ['时长（秒）', '影片的总时长。'],
			switchTimes: ['换装时刻', '用英文逗号分隔的秒数，例如 1.10,2.35,3.60；个数比造型少一个。留空则自动安排。'],
		},
	},
	'video-anti-slop': {
		name: '去空话',
		description: '生成前把「电影感」「史诗」「8K」这类英文空话换成看得见的描述。',
		options: {
			detectTagSaladOnly: ['严格对待标签堆砌', '提示词只是一串用逗号隔开的标签时，也明确要求改写成拍摄说明。'],
		},
	},
	'video-caption': {
		name: '画面文字',
		description: '写出画面上的短文字，例如片名、地点、人名条。',
		options: {
			kind: [
				'类型',
				'画面文字的类型。',
				{ 'title-card': '片名', location: '地点', callout: '标注', chapter: '章节', 'lower-third': '人名条' },
			],
			maxWords: ['字数上限', '文字最多几个词。'],
			language: ['语言', '文字用什么语言，例如 zh 或 Chinese。'],
		},
	},
	'audio-prompt': {
		name: '声音设计',
		description: '补充音效、环境声、音乐或人声的声音设计描述。',
		options: {
			category: [
				'类型',
				'提示词描述的是哪种声音。',
				{ sfx: '音效', ambience: '环境声', music: '音乐', speech: '人声' },
			],
		},
	},
	'3d-prompt': {
		name: '三维提示词',
		description: '把提示词整理成适合生成模型网格的样子：单个主体、材质、布线和要避免的内容。',
		options: {
			target: ['用途', '模型用来做什么，决定布线的描述。', { preview: '预览', 'game-ready': '游戏', print: '打印' }],
			withAvoidLine: ['注明要避免的内容', '在末尾列出网格无法表现的内容。'],
		},
	},
}
