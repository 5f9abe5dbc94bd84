/**
 * Gives the words around a prompt field: its menu, and the pickers for model, skills, references
 * and camera movement. Several entries come in pairs, one plain and one with a value, such as
 * `skillPicker.default` and `skillPicker.defaultIs`, so no empty brackets appear where there is no
 * value to name. For references, `refChip.limitReached` names the limit {max}, while
 * `refChip.overLimit` tells that a reference beyond it is not sent. Slashes and @ signs before a
 * {name} are part of what the user types or sees inserted, so a translation keeps them.
 */
export const promptInputs = {
	'prompt.menu.run': ['执行 /{name}', 'Run /{name}'],
	'prompt.menu.reference': ['引用 {name}', 'Reference {name}'],
	'prompt.mention.missing': ['没有连接任何内容：{names}', 'Nothing is connected for {names}'],
	'genModel.selectModel': ['选择模型', 'Select model'],
	'genModel.default': ['默认：{model}', 'Default: {model}'],
	'genModel.loading': ['加载中…', 'Loading…'],
	'genModel.none': [
		'没有支持「{capability}」的模型，请在「设置 → AI 服务商」中添加。',
		'No models support "{capability}" — please add one in Settings → AI Providers.',
	],

	'skillPicker.label': ['技能', 'Skills'],
	'skillPicker.label.withCount': ['技能 {count}', 'Skills {count}'],
	'skillPicker.tooltip': ['选择应用到此节点的技能', 'Pick the skills applied to this node'],
	'skillPicker.options.show': ['选项（{count}）', 'Options ({count})'],
	'skillPicker.options.hide': ['收起选项', 'Hide options'],

	'refChip.label': ['引用', 'Ref'],
	'refChip.connecting': ['连接中…', 'Connecting…'],
	'refChip.insert': ['点击插入 @{name}', 'Click to insert @{name}'],
	'refChip.overLimit': ['超出此模型的限制，不会发送', "Exceeds this model's limit, won't be sent"],
	'refChip.remove': ['移除参考图', 'Remove reference image'],
	'refChip.ofLibrary': ['{count} / {total} 张', '{count} of {total}'],
	'refChip.wired': [
		'通过连线引用的素材 — 删除连线即可移除',
		'Upstream asset via connection — remove the edge to detach',
	],
	'refChip.clickToAdd': ['点击节点添加为引用', 'Click a node to add it as a reference'],
	'refChip.clickToWire': [
		'点击画布上的节点作为引用 · Esc 取消',
		'Click a canvas node to use as a reference · Esc to cancel',
	],
	'refChip.unsupported': [
		'此模型不支持参考图像（仅支持文生图）',
		"This model doesn't support reference images (text-to-image only)",
	],
	'refChip.limitReached': ['已达到此模型的限制（{max}）', "This model's limit is reached ({max})"],

	'cameraMovement.label': ['运镜', 'Move'],
	'cameraMovement.tooltip': ['镜头运动', 'Camera movement'],
	'cameraMovement.none': ['不指定', 'Unspecified'],
	'skillPicker.default': ['默认', 'Default'],
	'skillPicker.defaultIs': ['默认（{value}）', 'Default ({value})'],
} as const
