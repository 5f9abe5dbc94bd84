/*
 * Turns a video prompt into a brief that imitates the footage of one medium. The look is taken
 * from the options or from the first table row whose keywords occur in the prompt. Its row then
 * fills a fixed block of lines on format, camera, image and sound, and the original prompt follows
 * as the subject. Without a look the text stays as it was. In both cases ctx.sourceLook is set to
 * the outcome.
 */
import { firstKeywordMatch, words } from '../keywords'
import { defineSkill } from '../skill'

/** The entries are in the order in which their keywords are tried. */
const SOURCE_LOOKS = {
	'vintage-film': {
		label: 'vintage film',
		format: 'horizontal 4:3 or 16:9 (era-appropriate)',
		camera: 'era-correct cinematography (hand-cranked for early 20C, Steadicam for late 20C)',
		imageTells: 'grainy film texture, gate weave, halation around highlights, era-correct contrast',
		audioTells: 'mono or early stereo, room tone, no modern reverb',
		keywords: words(
			'vintage|retro|super 8|16mm|film grain|1970s|1980s|super8|home movie|film reel|movie reel',
			'复古|怀旧|老电影|超8|16毫米|胶片颗粒|家庭录像|[七八]十年代',
		),
	},
	security: {
		label: 'security / dashcam',
		format: 'horizontal 16:9 (or 4:3)',
		camera: 'locked high-angle camera, no response to events',
		imageTells: 'timestamp burn-in feel, low-light noise, no motion smoothing',
		audioTells: 'silent or low-bandwidth audio, no music',
		keywords: words('security|cctv|dashcam|surveillance', '监控|行车记录仪|闭路电视'),
	},
	livestream: {
		label: 'livestream / webcam',
		format: 'horizontal 16:9',
		camera: 'fixed webcam framing, no camera motion',
		imageTells: 'flat ring light, mild compression, slight noise',
		audioTells: 'real-time caption pacing, room tone, no post audio',
		keywords: words('livestream|live stream|webcam|streamer|twitch|chat', '直播|网络摄像头|主播'),
	},
	'studio-commercial': {
		label: 'studio commercial',
		format: 'horizontal 16:9 or 4:5 (platform-aware)',
		camera: 'controlled camera movement or locked-off, motivated only by product',
		imageTells: 'controlled reflections, clean background, polished material detail, zero handheld motion',
		audioTells: 'music bed with voice-over or sound design, mastered loudness',
		keywords: words('studio|commercial|product ad|advertising|brand spot|polished', '影棚|摄影棚|广告(?!牌)|宣传片'),
	},
	'phone-ugc': {
		label: 'phone-shot UGC',
		format: 'vertical 9:16',
		camera: 'vertical handheld phone footage, slight grip sway',
		imageTells: 'auto-exposure shifts, ambient room light, no color grade',
		audioTells: 'ambient room sound, no music',
		keywords: words(
			'phone|ugc|tiktok|instagram|reel|shorts|vertical|selfie|vlog',
			'手机(?:拍|录|视角|画面|镜头)|竖屏|自拍|短视频',
		),
	},
}

/**
 * The option's values are written out here and not derived from the table, so a new look has to be
 * added in both places. Their order has no effect on detection.
 */
export const sourceLook = defineSkill({
	id: 'source-look',
	name: 'Source Look',
	description: 'Match a source-look pattern: phone-UGC / livestream / security / vintage-film / studio-commercial.',
	modality: 'video',
	attribution: 'After what gives footage away: the frame, the camera, the picture and the sound of its medium.',
	optionsFields: {
		look: {
			kind: 'enum',
			values: ['phone-ugc', 'livestream', 'security', 'vintage-film', 'studio-commercial'],
			description: 'Capture medium the footage should read as.',
		},
	},
	build:
		({ look: chosen }) =>
		({ prompt, ctx }) => {
			// Vintage film is tried before phone-ugc, so "an old film reel" gives vintage-film
			// although reel alone is a phone-ugc keyword. The Chinese patterns are narrowed by
			// context: 广告牌, a billboard in the scene, doesn't count as a commercial, and 手机 needs
			// a word such as 拍 or 视角 after it.
			const look = chosen ?? firstKeywordMatch(prompt, SOURCE_LOOKS)
			// Writing undefined replaces a look that ctx may already hold, so ctx agrees with the
			// unchanged prompt.
			if (!look) return { prompt, ctx: { ...ctx, sourceLook: undefined } }
			const { label, format, camera, imageTells, audioTells } = SOURCE_LOOKS[look]
			// The empty entry becomes a blank line that separates the instructions from the user's
			// own text.
			const lines = [
				`Match the "${label}" source-look:`,
				`- Format: ${format}`,
				`- Camera: ${camera}`,
				`- Image tells: ${imageTells}`,
				`- Audio tells: ${audioTells}`,
				'',
				`Subject: ${prompt}`,
			]
			return { prompt: lines.join('\n'), ctx: { ...ctx, sourceLook: look } }
		},
})
