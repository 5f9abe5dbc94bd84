/**
 * Holds the labels of the cloud workspace and snapshot screen as pairs, Chinese first and English
 * second. The position alone tells the languages apart, so swapping a pair would still compile.
 * `as const` keeps each pair a readonly tuple of literal texts instead of a plain string array.
 */
export const cloudRoom = {
	'cloudRoom.title': ['云端工作区与快照历史', 'Cloud workspace & snapshot history'],
	'cloudRoom.subtitle': [
		'在云端保存画布状态、创建快照、管理画布。',
		'Cloud state storage, snapshot checkpoints and canvas management.',
	],
	'cloudRoom.activeRoom.label': ['当前云端房间', 'Active cloud room'],
	'cloudRoom.status.saved': ['已保存到云端', 'Cloud saved'],
	'cloudRoom.copy.button': ['复制链接', 'Copy link'],
	'cloudRoom.copy.copied': ['已复制', 'Copied'],
	'cloudRoom.available.title': ['可用的云端画布', 'Available cloud canvases'],
	'cloudRoom.active.badge': ['当前', 'Active'],
	'cloudRoom.create.placeholder': ['新画布名称…', 'New canvas name…'],
	'cloudRoom.create.button': ['创建房间', 'Create room'],
	'cloudRoom.snapshot.title': ['保存云端快照', 'Save cloud snapshot'],
	'cloudRoom.snapshot.placeholder': ['快照标签（例如：里程碑 1.0）…', 'Snapshot tag (e.g. Milestone 1.0)…'],
	'cloudRoom.snapshot.button': ['保存快照', 'Save point'],
	'cloudRoom.done': ['完成', 'Done'],
} as const
