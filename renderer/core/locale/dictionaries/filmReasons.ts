import type { FilmReasonName } from '#shared'

/** The Chinese texts of these reasons. The English ones are in `#shared`. */
export const filmReasonTexts: Record<FilmReasonName, string> = {
	needsFirstFrame: '{api} 图生视频需要一张首帧图',
	needsFirstFrameImage: '{api} 图生视频需要一张首帧图',
	needsFrames: '{api} 首尾帧生视频需要首帧和尾帧两张图',
	needsFrameImages: '{api} 首尾帧生视频需要首帧和尾帧两张图',
	needsReferences: '{api} 多参考生视频至少需要一张参考图或一个参考视频',
	oneReference:
		'{api} 每次只接受 1 张参考图，目前连接了 {count} 张。请断开多余的图片连线，或在节点底部换用支持多主体参考的 Doubao Seedance 2.0。',

	needsBothFrames: '{api} 首尾帧生视频需要首帧和尾帧两张图',
	needsKeyframes: '{api} 首尾帧生视频需要首帧和尾帧两张图',
	noLastFrame: '{model} 不支持指定尾帧。请去掉尾帧，或换用支持首尾帧的模型。',
	onlyFromWords: '{model} 只支持文生视频。请断开图片连线，或换用图生视频模型。',
	needsPicture: '{api} 的 {model} 需要一张首帧图。请连接一张图片，或换用文生视频模型。',
	needsReference: '{model} 至少需要一张参考图，请连接一张图片。',
	otherModel:
		'{model} 最多接受 {limit} 张参考图，目前连接了 {count} 张。请断开多余的图片连线，或换用支持多参考图的模型（happyhorse-r2v / wan-r2v）。',
	fewerReferences: '{model} 最多接受 {limit} 张参考图，目前连接了 {count} 张。',
	fewerSubjects: '{api} 最多接受 {limit} 张主体参考图，目前连接了 {count} 张。',
	oneOrTwoPictures: '{api} 只接受 1 张参考图，或首尾帧 2 张，目前连接了 {count} 张。请换用支持多参考图的模型。',
	tooManyImages: '{model} 最多接受 {limit} 张参考图，目前连接了 {count} 张。请断开多余的图片连线。',
	noReferenceVideos: '{model} 不支持参考视频。请断开视频连线，或换用 agnes-video-2.5。',
	onlyPictures: '{model} 只能参考图片。请断开视频和音频连线，或换用支持它们的模型。',
	tooManyAudios: '{api} 最多接受 {limit} 个参考音频，目前连接了 {count} 个。请断开多余的音频连线。',
	tooManyVideos: '{api} 最多接受 {limit} 个参考视频，目前连接了 {count} 个。请断开多余的视频连线。',
	otherResolution: '{model} 在这里无法生成 {resolution} 视频，请选择 {other}',
	tooManyMedia: '{api} 最多接受 {limit} 个参考素材，目前连接了 {count} 个。',
}
