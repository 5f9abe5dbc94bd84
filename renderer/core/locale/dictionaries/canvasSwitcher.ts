/**
 * Gives the words for switching, naming, creating and deleting projects and canvases. Gaps such as
 * {name} and {count} stand in the sentence and must have the same names in both languages, which a
 * test checks. The same gap can count different things: in the project's confirmation {count} is
 * the canvases inside it, in `canvasSwitcher.underWay` the generations still running. There is one
 * text for one and for many, hence "canvas(es)" and "generation(s)" in the English.
 */
export const canvasSwitcher = {
	'canvasSwitcher.toggle.tooltip': ['切换项目 / 画布', 'Switch project / canvas'],
	'canvasSwitcher.default': ['项目', 'Projects'],
	'canvasSwitcher.defaultProject': ['默认', 'Default'],
	'canvasSwitcher.defaultCanvas': ['画布', 'Canvas'],

	'canvasSwitcher.project.setActive.tooltip': ['切换到此项目', 'Switch to this project'],
	'canvasSwitcher.rename': ['重命名「{name}」', 'Rename "{name}"'],
	'canvasSwitcher.project.delete': ['删除项目', 'Delete project'],
	'canvasSwitcher.project.delete.named': ['删除项目「{name}」', 'Delete project "{name}"'],
	'canvasSwitcher.project.delete.confirm': [
		'删除项目「{name}」及其中的 {count} 张画布？此操作无法撤销。',
		'Delete project "{name}" and its {count} canvas(es)? This cannot be undone.',
	],
	'canvasSwitcher.project.new': ['新建项目', 'New project'],
	'canvasSwitcher.project.namePlaceholder': ['项目名称', 'Project name'],

	'canvasSwitcher.canvas.delete': ['删除画布', 'Delete canvas'],
	'canvasSwitcher.canvas.delete.named': ['删除画布「{name}」', 'Delete canvas "{name}"'],
	'canvasSwitcher.canvas.delete.confirm': [
		'删除画布「{name}」？此操作无法撤销。',
		'Delete canvas "{name}"? This cannot be undone.',
	],
	'canvasSwitcher.underWay': [
		'其中有 {count} 个生成任务正在进行。它们会继续完成并计费，结果保留在任务记录中。',
		'Under way there: {count} generation(s). All of that is charged, and its results stay in the records.',
	],
	'canvasSwitcher.canvas.new': ['新建画布', 'New canvas'],
} as const
