/*
 * Gives the Chinese sentences for a post that could not be published, from account and window
 * trouble through faulty publishing plugins to fields the site did not take. The sentences tell
 * the user what to do next where that matters: `maybePosted` asks to look at the platform first,
 * because a retry could post twice. Two names may share one sentence, as `adapterNotTranspiled`
 * and `adapterNotParsed` do, so a sentence does not identify its reason.
 */
import type { PublishReasonName } from '#shared'

/** In Chinese; English shows them as they are, but for those that are stored in Chinese. */
export const publishReasonTexts: Record<PublishReasonName, string> = {
	publishAccountGone: '找不到该账号，它可能已被移除',
	maybePosted: '内容可能已经提交，请先到平台上查看再重试',
	publishTimedOut: '等待 {account} 超时',
	publishCutOff: '发布被中断',
	publishWindowClosed: '发布窗口被关闭',
	publishSignedOut: '账号已退出登录，请重新登录后再发布',
	publishSiteChanged: '网站页面已改版，内容没有发布',
	publishFormStays: '网站一直停留在发布页',

	adapterUnknown: '发布插件不支持「{key}」',
	adapterEmpty: '发布插件的「{key}」没有内容',
	adapterTooLarge: '发布插件的「{key}」超过 512 KB',
	adapterForbidden: '发布插件的「{key}」含有禁止使用的代码',
	adapterNotTranspiled: '发布插件的「{key}」无法读取',
	adapterNotParsed: '发布插件的「{key}」无法读取',
	adapterNoFunction: '发布插件的「{key}」不是函数',
	adapterNoPage: '发布插件的「{key}」没有写明发布页',

	elementMissing: '页面上找不到「{selector}」',
	noVideo: '没有视频文件',
	videoUnread: '无法读取视频（HTTP {status}）',
	videoNotTaken: '网站没有接受视频',
	videoUploadTimedOut: '视频上传超时',
	noPictures: '没有要发布的图片',
	pictureUnread: '无法读取图片「{name}」（HTTP {status}）',
	titleTooLong: '标题太长：该网站最多 {limit} 个字',
	titleNotTaken: '网站没有接受标题',
	contentNotTaken: '网站没有接受描述',
	noContentField: '发布页上没有描述输入框',
	buttonStaysOff: '网站的发布按钮一直不可用',
	noTitleField: '发布页上没有标题输入框',
	noPublishButton: '发布页上没有发布按钮',
	noRecommendedCover: '没有封面，平台也没有推荐封面。请添加封面图片后再发布',
	noCover: '没有封面，自动选封面也已关闭。请添加封面图片，或打开自动选封面',
	noDeclaration: '声明选项里没有「内容无需标注」',
	declarationStays: '确认声明后网站仍停留在投稿页，稿件可能没有提交',
}

/**
 * Has no entries, so a lookup by any reason name gives undefined. `Partial` allows single names to
 * be added, while a misspelled one still fails to compile.
 */
export const publishReasonsInEnglish: Partial<Record<PublishReasonName, string>> = {}
