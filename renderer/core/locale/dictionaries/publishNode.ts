/**
 * Gives the words of the node that posts to platforms, from choosing content and accounts to the
 * result. The confirmations differ by what is known: `again.posted` is for a post that is there
 * already, `again.unknown` for one that may be. `early.message` and `scheduledNote` say the same
 * thing, that a scheduled time is only recorded and doesn't delay the post, so they have to change
 * together. `node.publish.and` is no sentence but a separator for lists, and the space in its
 * English form matters. The Bilibili note keeps the site's Chinese declaration in the English
 * text, with its meaning beside it.
 */
export const publishNode = {
	'node.publish.ready': ['就绪', 'Ready'],
	'node.publish.more': ['更多', 'More'],
	'node.publish.toggleAdvanced': ['收起/展开高级设置', 'Collapse/expand advanced settings'],
	'node.publish.deleteNode': ['删除节点', 'Delete node'],

	'node.publish.source': ['内容来源', 'Content source'],
	'node.publish.sourceUpstream': ['内容来自上游节点', 'Content from upstream nodes'],
	'node.publish.sourceVideo': [
		'将上游输出作为发布内容 · 1 个视频',
		'Uses upstream output as publish content · 1 video',
	],
	'node.publish.sourceImages': [
		'将上游输出作为发布内容 · {count} 张图片',
		'Uses upstream output as publish content · {count} image(s)',
	],
	'node.publish.sourceEmpty': [
		'将上游输出作为发布内容 · 上游还没有媒体',
		'Uses upstream output as publish content · no upstream media yet',
	],

	'node.publish.platforms': ['平台', 'Platforms'],
	'node.publish.platformsAll': ['全选', 'Select all'],
	'node.publish.platformsClear': ['清除', 'Clear'],
	'node.publish.platform.douyin': ['抖音', 'Douyin'],
	'node.publish.platform.bilibili': ['哔哩哔哩', 'Bilibili'],
	'node.publish.platform.rednote': ['小红书', 'Rednote'],

	'node.publish.accounts': ['账号', 'Accounts'],
	'node.publish.accountsPicked': ['已选 {count} 个', '{count} selected'],
	'node.publish.accountsMatched': ['{count} 个 · 标签：{tags}', '{count} · tags:{tags}'],
	'node.publish.tagFilterHint': [
		'选择账号；或选择标签，发布到带有该标签的所有账号。',
		'Pick accounts, or tags to publish to every account that carries them.',
	],
	'node.publish.openAccountCenter': ['打开账号中心', 'Open Account Center'],
	'node.publish.noAccounts': [
		'还没有账号，请先到 设置 → 你的账号 → 账号中心 登录。',
		'No accounts yet — sign in at Settings → Your account → Account Center first.',
	],
	'node.publish.noneShown': ['没有符合所选标签和平台的账号。', 'No account matches the chosen tags and platforms.'],
	'node.publish.removedAccount': ['已移除的账号', 'Removed account'],
	'node.publish.signIn': ['登录', 'Sign in'],
	'node.publish.kind.video': ['视频', 'video'],
	'node.publish.kind.dynamic': ['图片', 'picture'],
	'node.publish.bilibiliDeclares': [
		'哔哩哔哩的视频会声明为「内容无需标注」。AI 生成的视频请在投稿后到网站修改声明。',
		'Films go to Bilibili declared as “内容无需标注” (nothing to label). If AI made yours, change that at the site afterwards.',
	],
	'node.publish.skipped': ['已跳过 {accounts}（不支持 {kind}）', 'Skipped {accounts} (no {kind} support)'],

	'node.publish.title': ['标题', 'Title'],
	'node.publish.titlePh': ['输入发布标题', 'Enter a publish title'],
	'node.publish.desc': ['描述', 'Description'],
	'node.publish.descPh': ['输入发布描述（可选）', 'Enter a publish description (optional)'],
	'node.publish.attach': ['附件', 'Attachments'],
	'node.publish.attachAdd': ['添加图片 / 视频', 'Add images / videos / other files'],
	'node.publish.attachHint': [
		'支持多张图片；视频一次只能发布一个',
		'Multiple images, videos or files supported. A post has one video',
	],
	'node.publish.attachRefused': [
		'无法使用「{name}」。请选择 PNG、JPEG 或 WebP 图片，或 MP4 视频。HEIC 照片请先转换为 JPEG，只改文件名无效。',
		"{name} can't be published. Choose a PNG, JPEG or WebP image, or an MP4 video. Convert HEIC photos to JPEG. Renaming isn't enough.",
	],
	'node.publish.upstreamAsset': ['上游资产', 'Upstream asset'],
	'node.publish.removeAsset': ['移除', 'Remove'],

	'node.publish.cover': ['封面', 'Cover'],
	'node.publish.leftOut': [
		'{name}：不会发布。一次只发布一个视频和一张封面',
		'{name}: not posted, as a post has one film and one cover',
	],

	'node.publish.advanced': ['高级设置', 'Advanced settings'],
	'node.publish.advancedHint': ['定时发布、标签、隐私等', 'Scheduled publish, tags, privacy, etc.'],
	'node.publish.scheduledAt': ['定时发布时间（可选）', 'Scheduled time (optional)'],
	'node.publish.topicTagsPh': ['话题标签，用逗号分隔（可选）', 'Topic tags, comma separated (optional)'],
	'node.publish.autoCover': [
		'未设置封面时自动选用第一个推荐帧（否则缺少封面会导致提交失败）',
		'Auto-pick the first recommended frame when no cover is set (missing cover fails the submit otherwise)',
	],
	'node.publish.autoPublishNote': [
		'点击「发布」会直接提交到各平台，不再二次确认。',
		'Publish submits to each platform directly, no second confirm.',
	],
	'node.publish.scheduledNote': [
		'定时和隐私以各平台的发布页为准，此处仅作记录。',
		"Schedule and privacy follow each platform's publish page; recorded here only.",
	],

	'node.publish.run': ['发布', 'Publish'],
	'node.publish.running': ['发布中…', 'Publishing…'],
	'node.publish.early.title': ['现在就发布？', 'Publish now?'],
	'node.publish.early.message': [
		'定时发布时间 {time} 还没到，内容会立即发布。',
		'The scheduled time, {time}, is still to come. The post goes out at once.',
	],
	'node.publish.again.title': ['再次发布到 {accounts}？', 'Publish again to {accounts}?'],
	'node.publish.again.posted': ['同样的内容已经发布过。', 'The same post is there already.'],
	'node.publish.again.unknown': [
		'内容可能已经提交，请先到平台上查看。',
		'The post may be there already. Look at the platform first.',
	],
	'node.publish.again.confirm': ['再次发布', 'Publish again'],
	'node.publish.and': ['、', ', '],

	'node.publish.published': ['已发布', 'Published'],
	'node.publish.failed': ['失败', 'Failed'],
	'node.publish.signingIn': ['等待登录窗口关闭…', 'Waiting for its sign-in window to close…'],
	'node.publish.asked': ['网站还有其他要求，请在它的窗口中完成', 'The site wants something first: go on in its window'],
	'node.publish.output': ['输出：发布结果', 'Output: publish result'],
} as const
