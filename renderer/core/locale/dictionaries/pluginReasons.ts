import type { PluginReasonName } from '#shared'

/** In Chinese; English shows them as they are. */
export const pluginReasonTexts: Record<PluginReasonName, string> = {
	pluginNeedsApp: '插件「{name}」需要应用版本 ≥ {wanted}，当前版本为 {current}，无法启用',
	pluginNeedsNewerApp: '此插件需要 Vellora ≥ {wanted}，当前版本为 {current}',
	pluginChanged: '插件「{name}」未通过完整性校验：文件内容与 manifest 中声明的哈希不一致',
	downloadedPluginChanged: '插件「{name}」未通过完整性校验：文件内容与 manifest 中声明的哈希不一致',
	pluginNeedsPlugin: '插件「{name}」依赖「{other}」（≥ {wanted}），请先安装并启用该插件',
	pluginNeedsNewerPlugin: '插件「{name}」依赖「{other}」（≥ {wanted}），当前启用的版本 {installed} 过低，请先更新',
	downloadedPluginNeedsPlugin: '插件「{name}」依赖「{other}」（≥ {wanted}），请先安装并启用该插件',
	downloadedPluginNeedsNewerPlugin:
		'插件「{name}」依赖「{other}」（≥ {wanted}），当前启用的版本 {installed} 过低，请先更新',
	noPluginFolder: '所选文件夹中没有有效的 manifest.json（需要 id、name、version，以及 main 或 theme.files）',
	noPluginArchive: '下载的插件包中没有有效的 manifest.json（需要 id、name、version，以及 main 或 theme.files）',
	manifestNotAtRoot: '插件包的根目录中没有 manifest.json',
	pluginIsInstalled: '插件「{id}」已经安装。如需重新安装，请先卸载。',
	pluginIsInstalledAlready: '插件「{id}」已经安装。请先卸载，或在插件市场中选择更新。',
	pluginNotFound: '找不到插件：{id}',
	pluginDownloadRefused: '插件下载失败：HTTP {status}',
	downloadTooLarge: '下载内容超过 {size} MB',
	noArchive: '这个链接返回的不是插件包（zip 或 tar.gz），而是 {type}',
	archiveReplaced: '插件包与审核时的 SHA-256 不一致，可能已被替换，已拒绝安装。',
	archiveTooLarge: '插件包解压后超过 {size} MB 或 {files} 个文件，已拒绝安装。',
	archiveDamaged: '插件包无法解压：{why}',
	archiveLeadsOut: '插件包中的链接「{link}」指向插件文件夹之外（{target}），已拒绝安装。',
	otherPlugin: '插件包中的插件是「{id}」，而不是「{shown}」，已拒绝安装。',
	wantsMoreTrust: '「{id}」的插件包要求完全信任，与作者声明的“safe”不符，已拒绝安装。',
	wantsToRun: '「{id}」的插件包会运行代码，与作者声明的“仅包含配色”不符，已拒绝安装。',
	themeRefused: '主题未通过校验',
	themeFileUnreadable: '主题文件「{file}」不存在或无法读取',
	themeFileNotJson: '主题文件「{file}」不是有效的 JSON',
	themeFileInvalid: '主题「{id}」（{file}）无效',
	themeExportRejected: '无法保存为主题',
	installCancelled: '已取消安装',
	agentCutOff:
		'代理的方案超出模型的输出上限，没有写完。请一次少要求一些，或在「设置 → AI 服务商」中调高该模型的输出上限。',
}
