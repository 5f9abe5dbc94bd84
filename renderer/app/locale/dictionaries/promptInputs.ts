/**
 * Holds the Chinese and English texts around the prompt field: its menu, the model and skill
 * pickers, and the chips for reference nodes. `skillPicker.label.withCount` is a separate text
 * because the plain label has no place for a number. With `max` at 4, the limit text ends in
 * "(4)".
 */
export const promptInputs = {
	'prompt.menu.run': ['执行 /{name}', 'Run /{name}'],
	'prompt.menu.reference': ['引用 {name}', 'Reference {name}'],
	'genModel.selectModel': ['选择模型', 'Select model'],

	'skillPicker.label': ['技能', 'Skills'],
	'skillPicker.label.withCount': ['技能 {count}', 'Skills {count}'],
	'skillPicker.tooltip': ['选择应用到此节点的技能', 'Pick the skills applied to this node'],
	'skillPicker.options.show': ['选项（{count}）', 'Options ({count})'],
	'skillPicker.options.hide': ['收起选项', 'Hide options'],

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
} as const
