/** Each text in Chinese, then in English. */
export const common = {
	'common.confirm': ['确认', 'OK'],
	'common.cancel': ['取消', 'Cancel'],
	'common.undo': ['撤销', 'Undo'],
	'common.clear': ['清除', 'Clear'],
	'common.close': ['关闭', 'Close'],
	'common.expand': ['展开', 'Expand'],
	'common.collapse': ['收起', 'Collapse'],
	'closing.title': ['还有文件正在上传', 'Files are still being uploaded'],
	'closing.note': ['现在关闭窗口，上传会中断。', 'If you close the window now, they will not arrive.'],
	'closing.confirm': ['仍要关闭', 'Close anyway'],
	'closing.cancel': ['继续上传', 'Keep uploading'],
	'errors.canvasLoadFailed': ['读取画布失败，已打开空白画布', "Couldn't load the canvas — opened a blank one"],
	'errors.filesDamaged': [
		'有文件已损坏，其中的部分内容可能已丢失。原文件的副本保存在：',
		'Files were damaged, and some of what they held may be missing. Copies of them are kept here:',
	],
	'errors.canvasSaveFailed': ['保存失败，改动可能丢失', 'Save failed — your changes may be lost'],
	'errors.canvasSaveRetried': ['正在自动重试，请检查磁盘空间', 'Vellora keeps trying. Does the disk have room?'],
	'errors.canvasListSaveFailed': ['磁盘无法写入，没有任何更改', 'Nothing was changed: the disk takes no more'],
	'errors.copyFailed': ['复制失败，请手动选中文字复制', "Couldn't copy — select the text and copy it manually"],
	'errors.openExternalFailed': ['无法打开浏览器', "Couldn't open your browser"],
	/** `reason` is the app's own text for a failure. `said` is a further reason, or a message such as the vendor's. */
	'common.reason': ['{reason}：{said}', '{reason}: {said}'],
} as const
