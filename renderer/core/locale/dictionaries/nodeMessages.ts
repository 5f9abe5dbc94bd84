/**
 * Gives the messages about a node's work: what was asked for, what came of it, why it failed and
 * what its sources lack. The `sources.` entries take several {names}, while the `source.` entries
 * take one {name} and say what to do about it. `descUpdatedPrefix` ends and `descUpdatedSuffix`
 * begins with a space in both languages, as something is meant to stand between them; trimming
 * them would run the words together. The asterisks in some results are Markdown for emphasis and
 * must stay in pairs around their gap.
 */
export const nodeMessages = {
	'node.overlay.fileDesc.image': ['图片：{name}', 'Image: {name}'],
	'node.overlay.fileDesc.video': ['视频：{name}', 'Video: {name}'],
	'node.overlay.fileDesc.audio': ['音频：{name}', 'Audio: {name}'],
	'node.overlay.fileDesc.model3d': ['3D 模型：{name}', '3D model: {name}'],
	'node.overlay.commandDesc.image': ['提示词：{query}', 'Prompt: {query}'],
	'node.overlay.commandDesc.video': ['动作指令：{query}', 'Action command: {query}'],
	'node.overlay.commandDesc.audio': ['语音指令：{query}', 'Speech command: {query}'],
	'node.overlay.commandDesc.music': ['音乐指令：{query}', 'Music command: {query}'],
	'node.overlay.commandDesc.model3d': ['生成 3D 模型：{query}', 'Generate 3D model: {query}'],

	'node.overlay.agentPrompt': [
		'节点「{label}」（类型 {type}）。用户的问题：{query}',
		'Node "{label}" (type {type}). User question: {query}',
	],
	'node.overlay.result.nextCreated': [
		'✨ 已生成并连接下一个下游节点 **「{title}」**。',
		'✨ Generated and connected the next downstream node **"{title}"**.',
	],
	'node.overlay.result.descUpdatedPrefix': ['优化后的节点逻辑：针对 ', 'Optimized node logic for '],
	'node.overlay.result.descUpdatedSuffix': [
		' 进行状态校验、环境隔离与数据流自动解耦。',
		' — state validation, environment isolation and automatic data-flow decoupling.',
	],
	'node.overlay.result.descUpdatedFmt': ['📝 已更新节点描述：*{desc}*', '📝 Updated node description: *{desc}*'],
	'node.overlay.result.generationDone': [
		'💡 节点 **「{label}」** 的指令已处理完成。可用上方的悬浮条调整类型或追加后续步骤。',
		'💡 Node **"{label}"** instruction handled. Use the floating bar above to adjust type or append related steps.',
	],
	'node.overlay.result.statusOk': ['💡 节点「{label}」状态正常。', '💡 Node "{label}" status is healthy.'],

	'node.overlay.error.textGenFailed': ['⚠️ 文本生成失败：{error}。', '⚠️ Text generation failed: {error}.'],
	'node.overlay.error.imageGenFailed': ['⚠️ 图像生成失败：{error}。', '⚠️ Image generation failed: {error}.'],
	'node.overlay.error.videoGenFailed': ['⚠️ 视频生成失败：{error}。', '⚠️ Video generation failed: {error}.'],
	'node.overlay.error.audioGenFailed': ['⚠️ 音频生成失败：{error}。', '⚠️ Audio generation failed: {error}.'],
	'node.overlay.error.musicGenFailed': ['⚠️ 音乐生成失败：{error}。', '⚠️ Music generation failed: {error}.'],
	'node.overlay.error.model3dGenFailed': ['3D 生成失败：{error}', '3D generation failed: {error}'],
	'node.overlay.error.model3dVendor': [
		'⚠️ 尚未配置 3D 厂商。请在 AI 服务商 → API Key 中填写并启用 3D 厂商（fal）的 Key。',
		'⚠️ No 3D vendor is configured. Enter and enable the key of the 3D vendor (fal) under AI providers → API key.',
	],
	'node.overlay.model3d.pictureAlone': [
		'只根据图片生成，文字和风格不会一并发送',
		"Made from the picture alone: words and style don't go along",
	],
	'node.overlay.error.submitFailed': ['⚠️ 任务提交失败：{error}', '⚠️ Submit failed: {error}'],
	'node.overlay.error.capacityWarn': ['⚠️ {message}', '⚠️ {message}'],
	'sources.atWork': ['还在生成：{names}', 'Still being made: {names}'],
	'sources.empty': ['还没有内容：{names}', 'Nothing in it yet: {names}'],
	'sources.outdated': ['未能重新生成：{names}', 'Not made anew: {names}'],
	'source.atWork': [
		'「{name}」还在生成，请等它完成后再试。',
		'"{name}" is still being made. Try again once it is done.',
	],
	'source.uploading': [
		'「{name}」的文件还在上传，请等它完成后再试。',
		'The file of "{name}" is still being uploaded. Try again once it has arrived.',
	],
	'source.noFilm': [
		'「{name}」里还没有视频。请先生成或上传，或断开它的连线。',
		'There is no film in "{name}" yet. Make or upload one first, or disconnect it.',
	],
	'source.failed': [
		'「{name}」生成失败。请先重新生成它，或断开它的连线。',
		'"{name}" has failed. Have it made again first, or disconnect it.',
	],
	'refCapacity.none': [
		'{model} 不支持参考图，但当前连接了 {count} 张。请断开图片连线，或换用支持图生视频 / 图生图的模型。',
		'{model} does not support reference images, but {count} are currently connected. Disconnect image edges, or switch to a model that supports image-to-video / image-to-image.',
	],
	'refCapacity.noMedia': [
		'{model} 无法参考所连接的视频或音频。请断开它们的连线，或换用支持多模态参考的模型。',
		"{model} can't go by the films or sounds that are connected. Disconnect them, or switch to a model that takes them.",
	],
	'refCapacity.tooMany': [
		'{model} 最多接受 {cap} 张参考图，但当前连接了 {count} 张。请断开多余的图片连线，或在输入框下方换用支持多主体参考的 Doubao Seedance 2.0。',
		'{model} accepts at most {cap} reference images, but {count} are currently connected. Disconnect the extra image edges, or switch to the Doubao Seedance 2.0 model which supports multi-subject references (use the model selector at the bottom of the node).',
	],
	'node.overlay.unfinishedBeside': [
		'节点原有的内容保持不变，未写完的回答在旁边的文本节点中。',
		'The node keeps what it held. The unfinished answer is in a text node beside it.',
	],
	'node.overlay.translate.failedPrefix': ['翻译失败：', 'Translation failed: '],
	'node.overlay.translate.routeRequired': [
		'翻译需要一个文本模型。在 设置 → 路由 把「文本」任务指定给 Gemini / OpenAI / Anthropic / Ollama 等带 Text 能力的厂商，再点翻译。',
		'Translation needs a text-capable model. In Settings → Routing, route the “Text” task to a vendor with Text support (e.g. Gemini / OpenAI / Anthropic / Ollama), then click translate.',
	],
} as const
