/*
 * Builds `reasonTexts`, the sentences people read when something fails, by language and then by
 * reason name. `REASONS` from `#shared` holds the stored English sentences. The Chinese table has
 * to cover each reason, while the English one holds only those that differ from the stored
 * sentence or contain names to be put in place of ids. A reason absent from the English table is
 * therefore no mistake: its stored sentence is what is meant to be shown. Wording for vendors,
 * storage, agents, plugins, publishing and sites comes from separate tables, spread in here.
 */
import { REASONS, type ReasonName } from '#shared'
import { agentReasonTexts } from './agentReasons'
import { pluginReasonTexts } from './pluginReasons'
import { publishReasonsInEnglish, publishReasonTexts } from './publishReasons'
import { siteReasonTexts } from './siteReasons'
import { storageReasonTexts } from './storageReasons'
import { vendorReasonTexts } from './vendorReasons'

/**
 * The full `Record` makes a new reason without a Chinese text fail to compile, whether it belongs
 * here or in one of the spread tables. The type doesn't look inside the sentences, though: a gap
 * must be spelt as in the stored sentence, so {provider} can't become {vendor} here. Some reasons
 * share a text on purpose of meaning, such as `databaseFull` and `diskFull`, but each needs its
 * own entry. A name that also occurs in a table spread further down would take that table's text,
 * as later entries win.
 */
const chinese: Record<ReasonName, string> = {
	noProvider: '尚未配置服务商，请先在设置中添加',
	noModel: '{provider} 没有「{task}」模型。请添加其他服务商的密钥，或在 设置 → 路由 中指定模型',
	noImageModel: '服务商「{provider}」没有图像模型',
	noProviderForCover: '⚠️ 尚未配置 AI 服务商，请在 设置 → AI 服务商 中填写 API Key 后重试',
	providerGone: '找不到服务商「{provider}」，它可能已被删除',
	noKey: '服务商「{provider}」还没有 API Key，请先在设置中填写',
	secretLocked: '它保存在系统钥匙串中，而钥匙串无法打开。请解锁钥匙串后重试，或重新填写',
	keyLocked: '{provider} 的 API Key 保存在系统钥匙串中，而钥匙串无法打开。请解锁钥匙串后重试，或重新填写 API Key',
	noAccount: '「{provider}」还没有登录过账号，请在设置中登录后重试',
	unsupported:
		'服务商「{vendor}」不支持此类生成。请在节点底部换一个模型，或在 设置 → 路由 中为此任务指定其他服务商。{others}',
	modelGone: '{provider} 已不再提供模型「{model}」，可改用「{successor}」',
	modelGoneForGood: '{provider} 已不再提供模型「{model}」，也没有替代的模型，请选择其他模型',
	modelClosed: '{provider} 没有向该账户开放模型「{model}」。请先在该服务商处开通，或选择其他模型',
	accountEmpty: '{provider} 的账户余额不足或套餐已用完，没有下单。请先在该服务商处充值，再重试',
	refusedKey: '{provider} 不接受该 API Key',
	wrongKey: '{provider} 不接受该 API Key，没有下单。请在 设置 → AI 服务商 中更正，再重试',
	contentRefused: '{provider} 的内容审核没有通过。请修改提示词或参考图，再重试',
	supportedVendors: '可用的服务商：{vendors}。',
	noTextGeneration:
		'服务商「{vendor}」不支持文本生成。请在节点底部选择文本模型，或在 设置 → 路由 中为「文本」任务指定其他服务商。',
	needs3dVendor: '请先在 设置 → AI 服务商 中添加 fal 并填写 API Key，再选择 3D 模型。',
	needsLipsyncVendor: '请先在 设置 → AI 服务商 中配置支持口型同步的服务商',
	noLipsync: '服务商「{vendor}」不支持口型同步',
	blind: '服务商「{vendor}」无法读取图片和视频。请在 设置 → 路由 中把「文本」任务指定给 {vendors}。',

	networkTrouble: '网络错误',
	brokenOff: '服务商的回答中途断开',
	emptyResult: '服务商发来的是空文件',
	messageForResult: '服务商发来的不是作品，而是一条消息',
	vendorFailed: '服务商报告生成失败',
	vendorUnreachable: '连续 {count} 次无法获取进度，已停止',
	timedOut: '等待 {minutes} 分钟仍未完成，已超时',
	tooManyPolls: '查询 {count} 次后仍未完成，已停止',
	cancelled: '已取消',
	sourceNotMade: '所需的上游素材没有生成出来。请在节点上重新生成',
	appClosed: '生成过程中应用被关闭，请重新生成',
	taskLost: '生成过程中应用被关闭，请重新生成',
	noTask: '服务商「{provider}」没有接受任务',
	noProcessor: '无法处理「{type}」类型的任务，相应的插件可能已停用',
	jobGone: '找不到该任务，它可能已被清除',
	jobRunning: '该任务仍在进行中',
	referencesNotPublic:
		'参考视频和音频必须能从公网访问，目前有 {count} 个无法读取。请在 设置 → 云存储 中配置存储桶，或断开视频和音频节点，只用参考图。',
	noShotList: '模型没有返回有效的镜头列表，请重试',
	noShots: '模型没有返回任何镜头，请重试',

	projectGone: '这个项目已被删除。',
	nothingToParse: '没有可以解析的文字。扫描的文档只有图片。',
	notJson: '模型的回答不是有效的 JSON，请重试或换一个模型',
	badForm: '模型的回答不符合要求的格式，请重试或换一个模型',
	unknownDocument: '暂不支持解析「.{type}」文档，请使用 txt、md、docx、pdf 或 html',
	documentUnreadable: '无法读取该文档',
	pageRefused: '无法打开网页（HTTP {status}）',
	pagePrivate: '该地址属于这台电脑或其内部网络，不是公开的网页',
	pageTooLarge: '网页超过 {size} MB',
	pageNotLoaded: '无法打开网页',

	noFfmpeg: '这台电脑上没有找到 ffmpeg',
	noFfprobe: '这台电脑上没有找到 ffprobe，它通常随 ffmpeg 一起安装',
	ffmpegFailed: 'ffmpeg 处理失败（代码 {code}）',
	ffmpegStalled: 'ffmpeg 已有 {minutes} 分钟没有进展，已停止',
	fewerMade: '{all} 张中只生成了 {made} 张',
	nothingToMerge: '{all} 个素材都无法读取',
	nothingToSee: '文件中没有图片或视频',
	nothingToHear: '文件中没有声音',
	mediaDamaged: '文件已损坏，请重新复制到本机后再添加',
	noMedia: '这个文件不是可以读取的图片、视频或音频',
	nothingMade: '所选的片段超出了视频的长度，没有内容可保存',
	videoTooLarge: '视频太大（{size} MB），模型无法一次读取。请先截取一段再分析。',
	textRouteBlind: '当前的文本服务商「{type}」无法读取视频，请在 设置 → 路由 中改用 {vendors}',

	noModelList: '「{type}」类型的服务商不支持自动获取模型列表，请手动添加模型 ID',
	noHost: '尚未填写「{type}」服务商的 API 地址',
	notListed: '获取模型列表失败',
	badModelList: '服务返回的不是模型列表',
	keyRefused: 'API Key 无效或没有权限（HTTP {status}）',
	nothingToList: '服务可以连接，但不提供模型列表（HTTP 404）。仍可保存并使用。',
	keyNotAccepted: '服务商不接受这个 API Key',
	keyNotTested: '{vendor} 没有不下单就能测试 Key 的方法。仍可保存并使用。',
	notConnected: '无法连接',
	answered: '服务返回 HTTP {status}',

	notPackaged: '从源代码运行的应用不能自动更新。',
	updatedByHand: '此安装包不会自动更新。新版本请像安装时一样手动安装。',
	feedRefused: '更新服务返回 HTTP {status}',
	feedNotSigned: '更新信息不是由本应用的开发者签发的',
	updateRefused: '无法下载更新（HTTP {status}）',
	updateStalled: '下载停滞，已中断',
	updateTooLarge: '更新文件比预期的大，已中断下载',
	updateDamaged: '更新文件已损坏',
	updateEnded: '{version} 版本一启动就退出了，因此重新打开了之前的版本。',
	updateHasNoRoom: '磁盘空间不足，无法解压更新',
	updateNotUnpacked: '无法解压更新：{cause}',

	proxyFailed: '无法通过代理 {proxy} 连接',
	proxyRefused: '代理 {proxy} 拒绝了连接（HTTP {status}）',
	proxyLogin: '代理 {proxy} 需要登录，请把用户名和密码写进环境变量 HTTPS_PROXY，例如 http://用户名:密码@代理:8080',
	proxyInvalid: '系统设置或环境变量中的代理地址无效',

	invalidInput: '请求的内容无效',
	assetGone: '用到的一个文件不在本机，请重新上传或断开连接',
	fileUnreadable: '无法读取该文件',
	noBoardFile: '这不是画布文件',
	unusedUnreadable:
		'无法读取数据文件夹中的“{file}”，不知道它还需要哪些文件，所以全部保留。如果它已经没有用处，可以把它移到别处',
	unusedDamaged: '“{file}”是一个月内损坏的文件留下的副本，不知道丢失的部分还需要哪些文件，所以暂时全部保留',
	unusedSilent: '应用的一个窗口没有响应，它可能还需要其中的文件。请关闭该窗口后重新查找',
	unusedMoving: '正在把文件移到回收站',
	noBin: '文件仍在原处，因为系统没有能接收它们的回收站',

	...vendorReasonTexts,
	...storageReasonTexts,
	...agentReasonTexts,
	...pluginReasonTexts,
	...publishReasonTexts,
	...siteReasonTexts,

	noAnswer: '没有收到回应',
	noAnswerInTime: '等待回应超时',
	silence: '一直没有收到数据',
	notConnectedInTime: '连接超时（{detail}）',
	hungUp: '对方关闭了连接',
	connectionReset: '连接被重置',
	connectionEnded: '连接中断',
	notSecured: '建立安全连接时断开',
	connectionRefused: '{address} 拒绝连接',
	hostUnknown: '找不到服务器 {host}',
	noAddress: '地址有误',
	unknownScheme: '地址要以 http:// 或 https:// 开头',
	badPort: '这个端口不能使用',
	fileGone: '找不到文件 {path}',
	databaseFull: '磁盘空间不足',
	diskFull: '磁盘空间不足',
	fileTooLarge: '磁盘放不下这么大的文件',
	noRights: '没有该位置的访问权限',
	notPermitted: '没有该位置的访问权限',
	readOnly: '该位置为只读',
}

/** What these gaps hold has a name besides its id. In others, "gemini" may be a program, or what people call a node. */
export const GAPS_WITH_IDS = ['provider', 'vendor', 'vendors', 'model', 'successor', 'task', 'type']

/**
 * Tells whether a stored sentence has a gap whose value may be an id. The braces are part of the
 * search, so "{vendor}" is not found in "{vendors}", and both must be listed. A sentence with
 * {provider} passes, while one whose only gap is {address} doesn't. Below, the sentences that pass
 * are copied unchanged from `REASONS` into the English table, so a gap added to the list brings
 * more of them in. That copy comes first because later entries win: `noModel` has {provider} and
 * {task}, yet ends up with the wording written out below it.
 */
const holdsIds = (sentence: string): boolean => GAPS_WITH_IDS.some((gap) => sentence.includes(`{${gap}}`))

/** English shows a reason as it is stored, but for the names, and where that would tell people nothing. */
const english: Partial<Record<ReasonName, string>> = {
	...Object.fromEntries(Object.entries(REASONS).filter(([, sentence]) => holdsIds(sentence))),
	noModel:
		'{provider} has no model for "{task}". Add the key of another provider, or pick a model in Settings → Routing',
	jobGone: 'The record of this generation is gone, perhaps cleared',
	taskLost: 'The app closed while this was being made. Generate it again.',
	chainCancelled: '"{label}" was not generated: {cause}',
	chainUpstreamFailed: 'What "{label}" waited for has failed: {cause}',
	chainUpstreamEmpty: 'What "{label}" waited for is done, but left nothing to use.',
	noKey: '{provider} has no API key yet. Add it in Settings → AI providers',
	assetGone: 'A file that goes into this is not on this computer. Upload it again, or disconnect it',
	noAnswer: 'No answer came',
	noAnswerInTime: 'No answer came in time',
	hungUp: 'The other side closed the connection',
	noArchive: 'This link leads to no plugin archive (zip or tar.gz), but to {type}',
	connectionReset: 'The connection was lost',
	connectionEnded: 'The connection was lost',
	notSecured: 'The connection was lost before it was secured',
	connectionRefused: 'Nothing answers at {address}',
	hostUnknown: 'There is no server {host}',
	noAddress: 'The address is wrong',
	unknownScheme: 'The address has to begin with http:// or https://',
	badPort: 'This port cannot be used',
	fileGone: 'File not found: {path}',
	databaseFull: 'The disk is full',
	diskFull: 'The disk is full',
	fileTooLarge: 'The disk takes no file of this size',
	noRights: 'You have no rights to this place',
	notPermitted: 'You have no rights to this place',
	readOnly: 'This place is read-only',
	siteNotReady:
		'{site} has not taken the order, and no quota was used. It may have signed you out, want to see a person, or have changed: "Sign in" in the settings shows its page',
	siteNotFollowed:
		'{site} no longer shows how far the order is; another try looks for the result first. It may have signed you out, want to see a person, or have changed: "Sign in" in the settings shows its page',
	...publishReasonsInEnglish,
}

/** The app's own reasons as people read them. */
export const reasonTexts = { 'zh-CN': chinese, 'en-US': english }
