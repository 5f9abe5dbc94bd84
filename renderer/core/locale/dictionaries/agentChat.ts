/**
 * Holds the texts of the agent chat by key, each as a pair with the Chinese text first and the
 * English one second, so the order within a pair matters. Names in braces are places for values,
 * and both texts of a pair contain the same ones. Some entries are fragments that fit into others:
 * with "2 image(s)" for `{things}` and "price unknown" for `{price}`, "Being made: {things},
 * {price}" reads "Being made: 2 image(s), price unknown". `as const` keeps keys and texts as
 * literal types, from which other types can be derived.
 */
export const agentChat = {
	'agent.welcome.title': ['和代理聊聊', 'Talk with the agent'],
	'agent.welcome.subtitle': [
		'说说你想做什么，代理会读取画布并动手完成',
		'Say what you want to do — the agent reads the canvas and gets it done',
	],
	'agent.welcome.suggestion.read': ['读取当前画布', 'Read the current canvas'],
	'agent.welcome.suggestion.errHandling': ['给这个流程加上错误处理', 'Add error handling to this flow'],
	'agent.welcome.suggestion.cover': ['生成一张配图', 'Generate an illustration'],

	'agent.autonomy.label': ['自动授权', 'Auto-approve'],
	'agent.autonomy.tooltipOn': [
		'自动授权已开：CLI 工具调用不再弹窗；增改、连线不限量自动落地；生成任务(图片/视频/音频)也自动落地；删除、布局仍需确认',
		'Auto-approve is on: CLI tool calls no longer ask for permission. New nodes, edits and edges are applied automatically, however many, and so are generation tasks (image, video, audio). Deletions and layout still need your OK.',
	],
	'agent.autonomy.tooltipOff': [
		'开启后：CLI 调工具不再弹窗；Vellora 自动应用增改、连线（不限量）、以及生成任务；删除、布局仍需确认',
		'When on: CLI tool calls no longer ask for permission, and Vellora applies new nodes, edits and edges (however many) and generation tasks automatically. Deletions and layout still need your OK.',
	],
	'agent.continuation.label': ['自动续跑', 'Auto-continue'],
	'agent.continuation.tooltip': [
		'自动续跑：上游生成完成后自动唤醒代理继续执行计划；关闭后需在面板手动继续',
		'Auto-continue: once upstream generation finishes, the agent wakes up and carries on with its plan. When off, you continue by hand in this panel.',
	],
	'agent.model.tooltip': ['切换模型，当前会话立即生效', 'Switch model — applies to this session right away'],
	'agent.model.default': ['默认', 'Default'],

	'agent.input.placeholder.normal': [
		'描述要代理做的事，@ 引用节点，Enter 发送',
		'Describe what the agent should do — @ refers to a node, Enter sends',
	],
	'agent.input.placeholder.skills': [
		'描述要代理做的事，@ 引用节点，/ 调用技能',
		'Describe what the agent should do — @ refers to a node, / calls a skill',
	],
	'agent.input.placeholder.busy': ['代理正在工作…', 'The agent is working…'],
	'agent.input.attach.title': ['添加附件（图片、文本、文档等）', 'Add attachments (images, text, documents…)'],
	'agent.attach.tooLarge': [
		'“{name}”超过 15 MB，不能作为附件发送',
		'"{name}" is larger than 15 MB and can\'t be attached',
	],
	'agent.attach.unreadable': [
		'“{name}”是空文件或文件夹，不能作为附件发送',
		'"{name}" is empty or a folder and can\'t be attached',
	],
	'agent.attach.tooMany': ['一条消息最多带 {limit} 个附件。', 'A message takes {limit} attachments at most.'],
	'agent.attach.remove': ['移除附件', 'Remove attachment'],
	'agent.input.sendHint': ['Enter 发送 · Shift+Enter 换行', 'Enter to send · Shift+Enter for a new line'],
	'agent.input.send': ['发送', 'Send'],
	'agent.input.sendDisabled': ['先在上方输入框写提示词，或添加附件', 'Write a prompt above or add an attachment first'],
	'agent.input.interrupt.title': ['中断当前回复', 'Interrupt the current turn'],

	'agent.message.copy': ['复制', 'Copy'],
	'agent.message.copyUser': ['复制消息', 'Copy message'],
	'agent.message.copyAssistant': ['复制回复', 'Copy reply'],
	'agent.message.thinking': ['思考过程', 'Thought process'],
	'agent.checks.exhausted': ['重试次数已用完', 'No retries left'],

	'agent.proposal.summary.fallback': ['画布修改方案', 'Canvas change proposal'],
	'agent.proposal.summary.added': ['新增 {count} 个节点', '{count} node(s) added'],
	'agent.proposal.summary.updated': ['修改 {count} 个节点', '{count} node(s) changed'],
	'agent.proposal.summary.deleted': ['删除 {count} 个节点', '{count} node(s) deleted'],
	'agent.proposal.summary.edgesAdded': ['新增 {count} 条连线', '{count} edge(s) added'],
	'agent.proposal.summary.edgesDeleted': ['删除 {count} 条连线', '{count} edge(s) deleted'],
	'agent.proposal.summary.relayout': ['重新布局', 'layout re-arranged'],
	'agent.proposal.summary.none': ['无实际改动', 'No actual changes'],
	'agent.proposal.apply': ['应用到画布', 'Apply to canvas'],
	'agent.proposal.deny': ['拒绝', 'Reject'],
	'agent.proposal.applied': ['已应用（可用 {key} 撤销）', 'Applied ({key} to undo)'],
	'agent.proposal.autoApplied': ['已自动应用（可用 {key} 撤销）', 'Applied automatically ({key} to undo)'],
	'agent.proposal.denied': ['已拒绝', 'Rejected'],
	'agent.proposal.stale': ['已失效', 'Expired'],

	'agent.proposal.outside': ['由应用外的代理“{name}”提出', 'Proposed by "{name}", an agent outside the app'],
	'agent.proposal.outside.unnamed': ['由应用外的代理提出', 'Proposed by an agent outside the app'],
	'agent.proposal.making': ['正在生成{things}（{price}）', 'Being made: {things}, {price}'],
	'agent.proposal.notFree': [
		'拒绝会停止生成，但已经开始的可能仍要付费。',
		'Rejecting stops it, but what has begun may still have to be paid.',
	],
	'agent.proposal.willMake': ['应用后会生成{things}（{price}）', 'Will be made once applied: {things}, {price}'],

	'agent.order.image': ['{count} 张图片', '{count} image(s)'],
	'agent.order.video': ['{count} 个视频', '{count} video(s)'],
	'agent.order.audio': ['{count} 段音频', '{count} sound(s)'],
	'agent.order.music': ['{count} 段音乐', '{count} music track(s)'],
	'agent.order.text': ['文本', 'texts'],
	'agent.order.partly': ['{price}，另有 {count} 项价格未知', '{price}, and {count} without a known price'],
	'agent.order.unknown': ['价格未知', 'price unknown'],
	'agent.order.question': ['生成{things}？{price}', 'Make {things}? {price}'],

	'agent.waits': ['代理在等你做决定', 'The agent waits for your decision'],
	'agent.waits.show': ['查看', 'Show'],

	'agent.permission.deny': ['拒绝', 'Deny'],
	'agent.permission.granted': ['已允许', 'Allowed'],
	'agent.permission.denied': ['已拒绝', 'Denied'],
	'agent.permission.stale': ['已失效', 'Expired'],
} as const
