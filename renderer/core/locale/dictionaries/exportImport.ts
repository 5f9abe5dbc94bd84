/**
 * Gives the words for saving a canvas to a file, sharing it and loading one, under keys that begin
 * with `export.` and not with the constant's name. The texts spell out what a JSON file leaves
 * behind, namely media files and the storyboard's scenes and shots, and the import messages name
 * the same two gaps from the other side. {missing} counts files absent from this computer in both
 * places. Some sentences quote the folder "assets" and the command "Smart Parse", so renaming
 * either means changing these texts as well.
 */
export const exportImport = {
	'export.title': ['导出与导入', 'Export & Import'],
	'export.subtitle': [
		'保存你的无限画布，或载入外部项目。',
		'Save your infinite canvas layout or load external projects.',
	],
	'export.json.title': ['导出画布 JSON', 'Export canvas JSON'],
	'export.json.desc': [
		'包含全部节点、连线和图层，之后可以重新导入。',
		'All nodes, edges and layers in one file you can import again.',
	],
	'export.json.files': [
		'图片、视频等文件不会一起导出，留在本机的数据文件夹中（{count} 个）。',
		"Images, videos and other files are not exported. {count} file(s) will stay in this computer's data folder.",
	],
	'export.json.missingFiles': ['其中缺失 {missing} 个。', 'Missing there: {missing}.'],
	'export.json.storyboard': [
		'故事板的场景和镜头不会一起导出。',
		"The storyboard's scenes and shots are not in the file.",
	],
	'export.svg.title': ['导出矢量 SVG', 'Export vector SVG'],
	'export.svg.desc': ['整张画布的矢量图，放大也清晰。', 'A drawing of the whole canvas, sharp at any size.'],
	'export.png.title': ['导出高清 PNG', 'Export high-res PNG'],
	'export.png.desc': [
		'整张画布的图片，适合发给别人或放进文档。',
		'A picture of the canvas to send or drop into a document.',
	],
	'export.share.title': ['分享到画廊', 'Share to gallery'],
	'export.share.desc': [
		'导出脱敏后的工作流 JSON 和快照，密钥与本地路径会被移除。',
		'Export a sanitized workflow JSON + snapshot; keys and local paths stripped.',
	],
	'export.share.done': [
		'分享包已导出：工作流 JSON 和快照，附校验码。',
		'Share package exported: workflow JSON and snapshot with verification pin.',
	],
	'export.share.failed': ['分享包导出失败：{message}', 'Failed to export share package: {message}'],
	'export.import.title': ['导入 JSON 画布文件', 'Import JSON canvas file'],
	'export.import.desc': [
		'从本地磁盘载入画布，代替当前画布的内容；可以撤销。',
		'Load canvas layout from local disk, in place of what is on this canvas. Undo brings that back.',
	],
	'export.import.missingFiles': [
		'已导入，但本机缺少 {missing} 个文件。请把原电脑数据文件夹下 assets 中的文件复制到本机的 assets 中；数据文件夹的位置见设置。',
		'Imported. Missing here: {missing} of its files. Copy what is in the folder "assets" of the other computer\'s data folder into the one here; the settings say where these are.',
	],
	'export.import.missingStoryboard': [
		'故事板的场景和镜头留在原来的项目中。“智能解析”可以根据剧本重新生成。',
		'The scenes and shots of its storyboard stayed in their project. "Smart Parse" makes them anew from the screenplay.',
	],
	'export.import.show': ['查看画布', 'Show canvas'],
	'export.import.error': ['JSON 导入失败：{message}', 'Failed to import JSON: {message}'],
} as const
