/*
 * Holds the Chinese wording for what can go wrong, or needs telling, while an agent session runs:
 * finding the command-line tool, checking the working folder, starting and losing the process,
 * queued follow-up work and automatic continuation. Each sentence is found by its reason name.
 * Names in braces mark the places for values, so they must stay untranslated and spelled as the
 * values are named.
 */
import type { AgentReasonName } from '#shared'

/**
 * The `Record` type makes the compiler demand a sentence for each name in `AgentReasonName` and
 * reject a key outside it. It does not check the braces: writing `{total}` for `{count}` would
 * still compile. Since values are marked by name, Chinese may place them in another order than the
 * English.
 */
export const agentReasonTexts: Record<AgentReasonName, string> = {
	cliNotFound: '没有找到 {bin}。安装命令：{hint}',
	cliNotOnPath: '没有找到 {bin}（已在 PATH 中查找）',
	unknownCli: '未知的代理工具：{cli}',
	noDefaultCli: '还没有设置默认代理，无法开始会话',
	noCliForNewSession: '还没有设置默认代理，无法新建会话',
	claudeBilling:
		'自 2026-06-15 起，通过 ACP、Agent SDK 或 `claude -p` 的调用使用单独的 Agent SDK 额度，与 Claude 订阅分开计费。',
	geminiEnded:
		'Google 已于 2026-06-18 停止面向 Pro/Ultra 和免费个人用户的 Gemini CLI 服务，官方建议改用 Antigravity CLI。',
	tooManyAgents: '最多同时运行 {count} 个代理会话，请先结束其中一个',

	workspaceMissing: '工作目录不存在：{folder}',
	workspaceNoFolder: '工作目录必须是文件夹：{folder}',
	workspaceGone: '工作目录不存在或不是文件夹：{folder}（请在设置中重新选择）',

	agentNotStarted: '{name} 启动失败：{cause}',
	agentNotSignedIn: '{name} 还没有登录。请在终端里运行一次“{command}”并登录，然后重试。',
	agentWithoutSession: '代理没有返回会话编号',
	agentExited: '代理程序已退出（代码 {code}）',
	agentKilled: '代理程序已退出（信号 {signal}）',
	agentProcessFailed: '代理程序出错：{cause}',
	agentError: '代理报告出错',
	agentDisconnected: '与代理的连接已断开',
	agentDisposed: '会话已结束',
	agentTimedOut: '{step} 超时（{count} 毫秒）',
	agentSilent: '代理已有 {minutes} 分钟没有回应，会话已结束',
	agentForgot: '代理已经不记得这段对话，将重新开始。',
	agentAsks: '代理请求许可',
	agentBusy: '代理正在处理上一条请求，请稍候',
	agentGone: '会话不存在或已结束',
	sessionEntryGone: '找不到会话 {id}',
	newSession: '新会话 {date}',

	planGone: '该方案已失效或已处理',
	chainStarted: '上游已完成，“{label}”已自动开始生成',
	chainSummary: '已排队生成：{label}',
	chainCancelled: '“{label}”的后续生成已取消：{cause}',
	chainUpstreamFailed: '“{label}”等待的上游任务失败：{cause}',
	chainUpstreamEmpty: '“{label}”等待的上游任务已完成，但没有可用的作品',
	chainLeft: '“{label}”等待的上游任务在应用关闭期间已结束，请重新生成',
	wakeWithoutSession: '会话已结束，不再自动续跑',
	wakesOff: '自动续跑已关闭，本次不再继续',
	wakeNotSent: '自动续跑失败：{cause}',
	tooManyWakes: '已连续自动续跑 {count} 次，请手动继续',

	messageTooLong: '一条消息最多 {limit} 个字符，这条有 {count} 个。较长的文本可以作为附件发送。',
	nothingProposed: '提示：你让代理在画布上创作，但这一轮它既没有提出画布改动，也没有添加任何节点。',
	perhapsMadeUpReply:
		'代理最后一条回复以“{snippet}…”开头，请留意它是否只是声称已经完成（编写脚本或占位图片不会更新画布）。',
	perhapsMadeUp: '代理可能只是声称已经完成：它所说的文件和生成脚本不会让图片出现在画布上。',
	proposeAgain: '如果问题仍在，请直接在面板里再说一次，或打开“自动授权”，让新增、连线和生成任务自动落到画布上。',
}
