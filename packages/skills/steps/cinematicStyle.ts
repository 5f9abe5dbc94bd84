/*
 * Appends four lines of camera vocabulary to a video prompt: lens, format, motion and finish. One
 * table holds both the wording of each style and the keywords that select it, so a style is added
 * or changed in a single place. The option decides first, then the prompt's own words, then a
 * default, and the style that was used is recorded in `ctx.cinematicStyle`.
 */
import { firstKeywordMatch, valuesOf, words } from '../keywords'
import { defineSkill } from '../skill'

/**
 * Several Chinese patterns are narrowed to avoid false hits. 伪纪录片 (mock documentary) contains 纪录片
 * (documentary), so the lookbehind under `handheld` leaves it to `found-footage`. 手持 also
 * describes a person holding something, so it counts only before a word for shooting or for the
 * handheld feel, and 固定 only before one for a camera position or shot.
 */
const CINEMATIC_STYLES = {
	'35mm-anamorphic': {
		lens: 'anamorphic prime, oval bokeh, horizontal lens flare',
		format: '2.39:1 widescreen, 24fps filmic cadence',
		motion: 'slow deliberate camera moves, motivated by subject',
		finish: 'warm color grade, film-grain texture, no digital sharpening',
		keywords: words('anamorphic|35mm|cinematic|widescreen|lens flare', '变形宽银幕|宽银幕|电影感|电影质感|镜头光晕'),
	},
	handheld: {
		lens: 'natural perspective prime (35mm or 50mm equivalent)',
		format: '16:9, 30fps for digital realism',
		motion: 'operator-style shake, breathing frame, intimate',
		finish: 'natural light, no color grading beyond neutral, no stabilization smoothing',
		keywords: words(
			'handheld|documentary|naturalistic|observational|verité',
			'手持(?:镜头|拍摄|摄影|摄像|跟拍|感)|(?<!伪)纪录片|纪实|自然主义',
		),
	},
	drone: {
		lens: 'wide-angle rectilinear, deep focus throughout',
		format: '16:9, 30fps or 60fps for smoothness',
		motion: 'long sweeping pass, gradual push-in, sense of scale',
		finish: 'clean image, slight atmospheric haze, golden-hour light preferred',
		keywords: words('drone|aerial|overhead|sweeping|elevated', '无人机|航拍|俯拍|俯瞰|鸟瞰'),
	},
	'static-tripod': {
		lens: 'normal prime (50mm equivalent), controlled focus',
		format: '16:9, 24fps for cinematic cadence',
		motion: 'no camera motion, all movement from subjects in frame',
		finish: 'controlled lighting, minimal grain, deliberate composition',
		keywords: words('static|tripod|composed|still|fixed|locked', '固定(?:机位|镜头)|三脚架|静止|静态'),
	},
	'found-footage': {
		lens: 'implied wide angle, no optical flare',
		format: '4:3 or 16:9 with degraded edges',
		motion: 'shaky, reactive, follows action',
		finish: 'compression artifacts, slightly desaturated, occasional frame drop',
		keywords: words(
			'found footage|security cam|recovered|degraded|raw',
			'伪纪录片|监控(?:录像|画面|镜头)|残损(?:录像|影像)',
		),
	},
	'anime-cel': {
		lens: 'implied flat, no real-world optics',
		format: '16:9, 24fps for cel-animation cadence',
		motion: 'intentional, keyed animation, no shaky-cam',
		finish: 'flat color fills, hard line art, no film grain, no DoF blur',
		keywords: words(
			'anime|cartoon|cel[- ]?animated|2d animation|illustrated animation',
			'动漫|卡通|赛璐璐|(?:二维|2D|手绘)动画',
		),
	},
}

export const cinematicStyle = defineSkill({
	id: 'cinematic-style',
	name: 'Cinematic Style',
	description: 'Append lens / format / motion vocabulary (35mm-anamorphic, drone, …).',
	modality: 'video',
	optionsFields: {
		style: {
			kind: 'enum',
			values: valuesOf(CINEMATIC_STYLES),
			description: 'Lens / format / motion recipe to append.',
		},
	},
	build:
		({ style: chosen }) =>
		({ prompt, ctx }) => {
			// There is a style in every case: a prompt without a matching word gets
			// `35mm-anamorphic`. An option of `drone` holds even if the prompt speaks of a tripod.
			const style = chosen ?? firstKeywordMatch(prompt, CINEMATIC_STYLES) ?? '35mm-anamorphic'
			const { lens, format, motion, finish } = CINEMATIC_STYLES[style]
			return {
				prompt: [prompt, `Lens: ${lens}.`, `Format: ${format}.`, `Motion: ${motion}.`, `Finish: ${finish}.`].join('\n'),
				ctx: { ...ctx, cinematicStyle: style },
			}
		},
})
