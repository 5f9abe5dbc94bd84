/**
 * Gives the words of the cloud workspace dialog, with no gaps to fill. Several entries are
 * statements about how the app behaves, not mere labels: `cloudRoom.notStored` says that canvases
 * stay on this computer, `cloudRoom.create.note` that a room ends with its window, and
 * `cloudRoom.snapshot.refused` that nothing was saved. They belong together, so whoever changes
 * where canvases or snapshots are kept has to change these sentences in both languages too.
 */
export const cloudRoom = {
	'cloudRoom.title': ['云端工作区与快照历史', 'Cloud workspace & snapshot history'],
	'cloudRoom.subtitle': [
		'在云端保存画布状态、创建快照、管理画布。',
		'Cloud state storage, snapshot checkpoints and canvas management.',
	],
	'cloudRoom.activeRoom.label': ['当前云端房间', 'Active cloud room'],
	'cloudRoom.status.local': ['只在本机', 'On this computer only'],
	'cloudRoom.notStored': [
		'目前没有云端服务保存画布：这里的内容不会存到云端，也无法分享。画布一直保存在这台电脑上。',
		'No service keeps canvases in a cloud yet: nothing here is stored there, or can be shared. Your canvas stays safe on this computer.',
	],
	'cloudRoom.available.title': ['可用的云端画布', 'Available cloud canvases'],
	'cloudRoom.available.none': ['没有云端画布', 'No cloud canvases'],
	'cloudRoom.active.badge': ['当前', 'Active'],
	'cloudRoom.create.placeholder': ['新画布名称…', 'New canvas name…'],
	'cloudRoom.create.button': ['创建房间', 'Create room'],
	'cloudRoom.create.note': [
		'房间只在这个窗口里存在，关闭后消失。',
		'A room exists in this window alone, and ends with it.',
	],
	'cloudRoom.snapshot.title': ['保存云端快照', 'Save cloud snapshot'],
	'cloudRoom.snapshot.placeholder': ['快照标签（例如：里程碑 1.0）…', 'Snapshot tag (e.g. Milestone 1.0)…'],
	'cloudRoom.snapshot.button': ['保存快照', 'Save point'],
	'cloudRoom.snapshot.refused': ['没有保存：没有云端服务保存快照', 'Not saved: no service keeps snapshots'],
	'cloudRoom.done': ['完成', 'Done'],
} as const
