/**
 * Pairs text keys with a Chinese and an English wording for signing in, the first-run tour and the
 * question about usage statistics. The order in a pair matters: `translate.ts` reads position 0
 * for `zh-CN` and 1 for `en-US`, so swapped texts would show in the wrong language. `as const`
 * keeps the exact strings as types, and the arguments a caller must pass are derived from the
 * Chinese text's placeholders. Both wordings therefore need the same names in braces. With
 * `minutes` 5, `account.waiting.expires` reads "剩余 5 分钟" or "5 min left".
 */
export const signIn = {
	'account.waiting.title': ['等待浏览器确认', 'Waiting for browser approval'],
	'account.waiting.compare': [
		'请核对代码 {code}。浏览器中的代码与此一致，才确认登录。',
		'Compare code {code} — only confirm in the browser if it matches the sign-in you just started.',
	],
	'account.waiting.expires': ['剩余 {minutes} 分钟', '{minutes} min left'],
	'account.waiting.reopen': ['重新打开浏览器', 'Reopen browser'],
	'account.waiting.cancel': ['取消', 'Cancel'],

	'onboarding.welcome.title': ['欢迎使用 Vellora', 'Welcome to Vellora'],
	'onboarding.welcome.tagline': [
		'在无限画布上，用 AI 创作图片、视频和声音。',
		'Make images, video and sound with AI on an infinite canvas.',
	],
	'onboarding.login.note': [
		'登录在浏览器中完成，画布数据始终保存在本机。',
		'You sign in through your browser. Your canvases stay on this computer.',
	],
	'onboarding.login.button': ['登录', 'Sign in'],
	'onboarding.login.pending': ['等待在浏览器中确认…', 'Waiting for confirmation in your browser…'],
	'onboarding.register.button': ['注册', 'Sign up'],
	'onboarding.error': ['登录失败或网络已断开，请重试。', "Sign-in failed or you're offline. Please retry."],
	'onboarding.retry': ['重试', 'Retry'],
	'onboarding.next': ['继续', 'Continue'],
	'onboarding.back': ['返回', 'Back'],
	'onboarding.welcomeBack.title': ['欢迎回来', 'Welcome back'],
	'onboarding.welcomeBack.note': ['登录后即可继续创作。', 'Sign in to pick up where you left off.'],
	'onboarding.locked.note': [
		'你的登录保存在系统钥匙串中，而钥匙串无法打开。请解锁钥匙串后重试，或重新登录。',
		"Your sign-in lies in the system's keychain, which can't be opened. Unlock the keychain and retry, or sign in again.",
	],
	'onboarding.guide.skip': ['跳过引导', 'Skip tour'],
	'onboarding.guide.sample.title': ['从示例开始', 'Start with a sample'],
	'onboarding.guide.sample.body': [
		'在画布上放一张便签和一个可直接运行的图片节点。已有内容的画布不会改动。',
		'Puts a note and a ready-to-run image node on your canvas. A canvas that already has nodes stays as it is.',
	],
	'onboarding.guide.sample.seed': ['放到画布上', 'Show me the canvas'],
	'onboarding.guide.sample.seeded': [
		'示例已在画布上，继续下一步即可查看',
		'Sample is on the canvas — continue to see it',
	],
	'onboarding.guide.key.title': ['接入你的 API Key', 'Connect your own API key'],
	'onboarding.guide.key.body': [
		'生成内容时使用你自己的 AI 服务商密钥。密钥只保存在本机，费用由服务商直接收取。',
		'Vellora generates with your own AI provider keys. They are stored on this computer only, and the provider bills you directly.',
	],
	'onboarding.guide.key.openSettings': ['打开服务商设置', 'Open provider settings'],
	'onboarding.guide.key.docs': ['查看密钥配置指南', 'Read the key setup guide'],
	'onboarding.guide.ollama.title': ['试试本地模型', 'Try a local model'],
	'onboarding.guide.ollama.body': [
		'检测到本机正在运行 Ollama。不用密钥，也可以先生成一段文字试试。',
		'Ollama is running on this computer, so you can try generating text without a key.',
	],
	'onboarding.guide.ollama.none': [
		'没有检测到本地 Ollama。可以先跳过这一步，安装后再回来试。',
		'No local Ollama found. Skip this step for now, or install Ollama and come back.',
	],
	'onboarding.guide.ollama.prompt': ['用一句话介绍你自己。', 'Introduce yourself in one sentence.'],
	'onboarding.guide.ollama.run': ['运行一次', 'Run it once'],
	'onboarding.guide.ollama.running': ['本地模型思考中…', 'Local model is thinking…'],
	'onboarding.guide.ollama.done': ['本地模型的回答', 'Your local model says'],
	'onboarding.guide.ollama.failed': [
		'没有运行成功（可能还没拉取模型）。没关系，可以先跳过，配置密钥后效果一样。',
		"Didn't run (the model may not be pulled yet) — no worry, skip ahead; a configured key works the same.",
	],
	'onboarding.guide.login.title': ['登录账号', 'Sign in to your account'],
	'onboarding.guide.login.body': ['最后一步：登录后即可进入画布。', 'Last step: sign in to open your canvas.'],
	'onboarding.guide.done.title': ['一切就绪', "You're all set"],
	'onboarding.guide.done.body': [
		'在画布上点右键添加第一个节点，开始创作吧。',
		'Right-click the canvas to add your first node and start creating.',
	],
	'onboarding.guide.done.enter': ['进入画布', 'Enter canvas'],

	'telemetry.consent.title': ['帮助改进 Vellora', 'Help improve Vellora'],
	'telemetry.consent.body': [
		'是否允许匿名使用统计？仅包括：首次启动、已配置密钥（只记服务商类型）、首次生成（只记内容类型）、次日是否回访。不收集提示词、路径、账号或密钥。可随时在设置中关闭。',
		'Allow anonymous usage stats? Only: first launch, key configured (provider type only), first generation (modality only), next-day return. No prompts, paths, accounts, or keys. You can turn it off anytime in Settings.',
	],
	'telemetry.consent.allow': ['允许匿名统计', 'Allow anonymous stats'],
	'telemetry.consent.deny': ['不允许', 'Decline'],
} as const
