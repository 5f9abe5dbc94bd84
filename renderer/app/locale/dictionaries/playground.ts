/**
 * Holds the Chinese and English texts of the panel where plugin code is typed, run and saved,
 * including its status line and the short notes on the plugin API. The keys are flat strings, so
 * `playground.save` can have a text of its own beside `playground.save.tooltip`; nested objects
 * could not hold both. The status texts take `{ms}` or `{error}`: a run of 35 milliseconds reads
 * "HMR SUCCESS (35ms)". The save tooltip promises that unsaved code ends with the app, so it must
 * change along with that behaviour.
 */
export const playground = {
	'playground.tab': ['热重载试验场', 'Hot Playground'],
	'playground.name': ['插件名称…', 'Plugin Name...'],
	'playground.nameTaken': [
		'已经有名为「{name}」的插件，请换一个名称。',
		'There is a plugin "{name}" already. Give yours another name.',
	],
	'playground.template': ['-- 载入代码模板 --', '-- Load Code Template --'],
	'playground.auto.on': ['自动热重载：开', 'Auto HMR: ON'],
	'playground.auto.off': ['自动热重载：关', 'Auto HMR: OFF'],
	'playground.auto.tooltip': ['输入代码时自动热重载', 'Toggle auto hot reloading on code typing'],
	'playground.reload': ['热重载', 'Hot Reload'],
	'playground.save': ['保存插件', 'Save Plugin'],
	'playground.save.tooltip': [
		'重启应用后仍然启用；未保存的代码只运行到应用关闭',
		'Keeps it enabled after a restart; unsaved code runs only until the app closes',
	],
	'playground.status.idle': [
		'🔥 在下方输入 JS 代码，即可动态热重载运行。',
		'🔥 Type JS code below for dynamic hot-reloading execution.',
	],
	'playground.status.running': ['正在运行…', 'Running…'],
	'playground.status.success': [
		'热重载成功（{ms}ms）· 画布状态与选择保持不变',
		'HMR SUCCESS ({ms}ms) · Preserving Canvas State & Selections',
	],
	'playground.status.error': ['热重载出错：{error}', 'HMR ERROR: {error}'],
	'playground.code': ['插件代码', 'Plugin code'],
	'playground.syntax': [
		'旧版 api.* 语法 → 在真实插件运行时中运行',
		'Legacy api.* syntax → runs on the real plugin runtime',
	],
	'playground.api': ['热重载画布插件 SDK API', 'Hot Reload Canvas Plugin SDK API'],
	'playground.api.onUnload': ['注册清理钩子', 'Register cleanup hook'],
	'playground.api.getPluginState': ['持久状态', 'Persistent state'],
	'playground.api.setPluginState': ['保存持久状态', 'Save persistent state'],
	'playground.api.hotReload': ['触发插件热重载', 'Trigger plugin HMR'],
	'playground.api.getNodes': ['查询拓扑结构', 'Query topology'],
} as const
