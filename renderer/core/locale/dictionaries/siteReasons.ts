import type { SiteReasonName } from '#shared'

/** The Chinese texts of these reasons. The English ones are in `#shared`, and some in `reasons.ts`. */
export const siteReasonTexts: Record<SiteReasonName, string> = {
	noLogin: '服务商「{provider}」无法登录',
	accountGone: '找不到该账号，它可能已被移除',
	signInOpen: '请先登录，再关闭登录窗口',
	sessionExpired: '已保存的登录态已失效 —— 请在设置里重新登录这个账号。',
	accountsDisabled: '所有账号都已停用 —— 在设置里启用，或再登录一个账号。',
	siteNoAccount: '没有可用的{site}账号，请在设置中登录（额度用完的账号也暂不可用）。',

	siteUnreachable: '无法连接网站 {host}',
	sitePageClosed: '使用该账号的浏览器已关闭，或账号已退出登录',
	siteNotReady:
		'{site}没有接受这次生成，也没有消耗额度。可能是账号已退出登录、网站要求人工验证，或网站已改版：在 设置 → AI 服务商 中点「登录」即可查看',
	siteNotFollowed:
		'{site}不再显示生成进度，重试时会先查找已生成的结果。可能是账号已退出登录、网站要求人工验证，或网站已改版：在 设置 → AI 服务商 中点「登录」即可查看',
	siteMakesNothing: '{site}似乎没有开始生成，它的回答是：{text}',
	siteMadeNothing: '{site}一直没有生成图片（页面最后的文字：{text}）',
	siteShowsNothing: '{site}表示已生成好，但页面上找不到结果（页面最后的文字：{text}）',
	notMedia: '{site}返回的文件无法使用（{count} 字节）',

	doubaoNoImages: '豆包今日图像生成免费次数已用完（明天恢复，或开通豆包专业版标准套餐）。',
	doubaoNoFilms: '豆包今日视频生成免费次数已用完（明天恢复，或开通豆包专业版标准套餐）。',
	doubaoNoSongs: '豆包今日音乐生成免费次数已用完（明天恢复，或开通豆包专业版标准套餐）。',
	doubaoOneImage: '豆包每次只生成 1 张图片（要求了 {count} 张），请逐张生成',
	doubaoReferences: '豆包生成图片最多接受 {limit} 张参考图，目前有 {count} 张',
	doubaoReferenceType: '豆包的参考图必须是 PNG、JPEG 或 WebP',
	doubaoFilmRatio: '豆包不能生成 {ratio} 的视频，可选 {ratios}',
	doubaoFilmLength: '豆包不能生成 {seconds} 秒的视频，可选 {lengths} 秒',

	qwenCount: '千问不能一次生成 {count} 张图片，可选 {counts}',
	qwenRatio: '千问不能生成 {ratio} 的图片，可选 {ratios}',
	qwenReferenceType: '千问的参考图必须是 PNG、JPEG 或 WebP',
	qwenMixedPictures: '千问生成视频时，首尾帧和多张参考图不能同时使用',
	qwenFilmRatio: '千问不能生成 {ratio} 的视频，可选 {ratios}',
	qwenFilmLength: '千问不能生成 {seconds} 秒的视频，可选 {lengths}',

	yuanbaoOneImage: '元宝每次只生成 1 张图片（要求了 {count} 张），请逐张生成',
	yuanbaoReferences: '元宝生成图片最多接受 10 张参考图，目前有 {count} 张',
	yuanbaoReferenceType: '元宝的参考图必须是 PNG、JPEG、WebP、BMP 或 GIF',
	yuanbaoRatio: '元宝不能生成 {ratio} 的图片，可选 {ratios}',
}
