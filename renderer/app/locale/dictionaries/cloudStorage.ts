/**
 * Holds the Chinese and English texts, in that order, for browsing a storage bucket, picking local
 * assets and following uploads. Several texts are pieces that are joined on screen, so their
 * spaces and punctuation matter: "Found " keeps its trailing space, and with a count of 12 and the
 * bucket label the summary reads "Found 12 results in Entire bucket". The drop hint already writes
 * the slash before `{prefix}`, so a prefix of `photos/` gives "/photos/". The failed-delete alert
 * puts `{message}` on a line of its own. Both languages of a pair need the same names in braces,
 * though their order may differ.
 */
export const cloudStorage = {
	'cloudTab.empty.title': ['尚未配置云存储', 'No cloud storage configured'],
	'cloudTab.empty.note': [
		'在 设置 → 云存储 中添加火山引擎 TOS、腾讯云 COS 或阿里云 OSS 存储桶并填好密钥，就能在这里浏览。',
		"Add a Volcengine TOS, Tencent COS, or Alibaba OSS bucket in Settings → Cloud Storage, fill in the keys, and you'll be able to browse it here.",
	],
	'cloudTab.toolbar.upload': ['上传', 'Upload'],
	'cloudTab.toolbar.importGenerated': ['导入生成的资产', 'Import generated assets'],
	'cloudTab.toolbar.newFolder': ['新建文件夹', 'New folder'],
	'cloudTab.toolbar.refresh': ['刷新', 'Refresh'],
	'cloudTab.toolbar.delete': ['删除 {count} 项', 'Delete {count}'],

	'cloudTab.folder.empty': ['此文件夹为空', 'This folder is empty'],
	'cloudTab.folder.dropHint': ['把文件拖到这里，或点击上方的「上传」', 'Drop files here, or click “Upload” above'],
	'cloudTab.folder.loadMore': ['加载更多', 'Load more'],
	'cloudTab.folder.continueSearch': ['继续搜索', 'Continue searching'],
	'cloudTab.dropHint': ['松开即可上传到 /{prefix}', 'Release to upload to /{prefix}'],
	'cloudTab.dropHint.root': ['根目录', 'root'],
	'cloudTab.prompt.newFolder': ['新文件夹名称', 'New folder name'],
	'cloudTab.confirm.delete': [
		'删除 {count} 个文件？此操作无法撤销。',
		'Delete {count} objects? This cannot be undone.',
	],
	'cloudTab.alert.deleteFailed': [
		'{count} 个文件删除失败：\n{message}',
		'{count} objects failed to delete:\n{message}',
	],

	'cloudTab.search.searching': ['搜索中…', 'Searching…'],
	'cloudTab.search.loading': ['加载中…', 'Loading…'],
	'cloudTab.search.noMatch': ['没有匹配「{query}」的文件', 'No files match “{query}”'],
	'cloudTab.search.bucketEmptyHint': [
		'整个存储桶里都没有匹配的文件，换个关键词试试',
		'Nothing matches across the entire bucket — try a different keyword',
	],
	'cloudTab.search.folderEmptyHint': [
		'只搜索了当前文件夹及其子文件夹，可以试试上方的「搜索整个存储桶」',
		'Only the current folder and sub-folders were searched — try “Search the entire bucket” above',
	],

	// One sentence: foundIn, then results, with the number and the place filled in by the screen.
	'cloudTab.summary.foundIn': ['找到 ', 'Found '],
	'cloudTab.summary.results': ['{count} 个结果（{where}）', '{count} results in {where}'],
	'cloudTab.summary.bucket': ['整个存储桶', 'Entire bucket'],
	'cloudTab.summary.root': ['根目录及子文件夹', 'Root and sub-folders'],
	'cloudTab.summary.scope': ['{prefix} 及子文件夹', '{prefix} and sub-folders'],
	'cloudTab.summary.scanned': ['已扫描 {count} 个文件', 'Scanned {count} objects'],
	'cloudTab.summary.truncated': ['已达扫描上限，结果可能不完整', 'Reached the scan limit — results may be incomplete'],
	'cloudTab.summary.searchBucketCta': ['搜索整个存储桶 →', 'Search the entire bucket →'],
	'cloudTab.summary.clear': ['清除搜索', 'Clear search'],

	'assetGrid.insert': ['插入', 'Insert'],
	'assetGrid.insertToCanvas': ['插入到画布', 'Insert onto canvas'],

	'localAssets.loading': ['加载本地资源中…', 'Loading local assets…'],
	'localAssets.empty': ['暂无本地生成的资源', 'Nothing generated on this computer yet'],
	'localAssets.selectAll': ['全选', 'Select all'],
	'localAssets.deselectAll': ['全部取消', 'Deselect all'],
	'localAssets.selected': ['已选择 {selected} / {total}', '{selected} of {total} selected'],

	'transferTray.queued': ['排队中', 'Queued'],
	'transferTray.completed': ['已完成', 'Completed'],
	'transferTray.failed': ['失败', 'Failed'],
	'transferTray.cancelled': ['已取消', 'Cancelled'],
	'transferTray.cancel': ['取消上传', 'Cancel upload'],
	'transferTray.clearCompleted': ['清除已完成', 'Clear finished'],
} as const
