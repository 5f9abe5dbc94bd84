/** Why a service that works through an account at its web site made nothing. */
export const siteReasons = {
	noLogin: 'provider {provider} has no login flow',
	accountGone: 'provider account {account} not found',
	signInOpen: 'Sign in, then close that window',
	sessionExpired: 'The saved sign-in has expired — sign in to this account again in Settings.',
	accountsDisabled: 'All accounts are switched off — switch one on in Settings, or sign in another one.',
	siteNoAccount:
		'No {site} (Web) account is usable — sign in from Settings (an account parked for quota also counts as unavailable).',

	siteUnreachable: 'The site {host} could not be reached',
	sitePageClosed: 'The browser that worked with this account was closed, or the account was signed out',
	siteNotReady:
		'{site} has not taken the order, and no quota was used. The account may be signed out, the site may want to be sure that a person is there, or it may have changed: "Sign in" in Settings → AI providers shows which',
	siteNotFollowed:
		'{site} no longer shows how far the order is. Another try looks for the result first. The account may be signed out, the site may want to be sure that a person is there, or it may have changed: "Sign in" in Settings → AI providers shows which',
	siteMakesNothing: '{site} does not seem to make anything. It said: {text}',
	siteMadeNothing: '{site} never produced an image (last page text: {text})',
	siteShowsNothing: '{site} says that it is ready, but shows no result (last page text: {text})',
	notMedia: '{site} returned {count} bytes that are not {kind} (first bytes: {hex})',

	doubaoNoImages:
		"Doubao's free image generations are used up for today (they come back tomorrow, or with its paid plan).",
	doubaoNoFilms:
		"Doubao's free video generations are used up for today (they come back tomorrow, or with its paid plan).",
	doubaoNoSongs:
		"Doubao's free music generations are used up for today (they come back tomorrow, or with its paid plan).",
	doubaoOneImage:
		'Doubao image generation does not support n > 1 (asked for {count}); the site panel has no count control — request one image per job',
	doubaoReferences:
		'Doubao image generation accepts at most {limit} reference images (asked for {count}); the site drops the rest',
	doubaoReferenceType: 'Doubao needs a PNG/JPEG/WebP reference image',
	doubaoFilmRatio: 'Doubao cannot generate a {ratio} video (its 比例 picker offers {ratios})',
	doubaoFilmLength: 'Doubao cannot generate {seconds}s of video (its 时长 picker offers {lengths}s)',

	qwenCount: "Qwen image generation has no n = {count}; the studio's 生成数量 control offers {counts}",
	qwenRatio: 'Qwen image generation has no {ratio} ratio; the studio offers {ratios}',
	qwenReferenceType:
		"Qwen reference images must be PNG/JPEG/WebP (the studio's own file picker accepts no other image type)",
	qwenMixedPictures:
		"Qwen video generation cannot mix a first/last frame with multi-reference images: the studio's 首尾帧生成 and 多参考生成 modes are exclusive",
	qwenFilmRatio: "Qwen cannot generate a {ratio} video (the studio's 比例 control offers {ratios})",
	qwenFilmLength: "Qwen cannot generate {seconds}s of video (the studio's 生成时长 control offers {lengths})",

	yuanbaoOneImage:
		"Yuanbao image generation does not support n > 1 (asked for {count}); the site's image panel has no count control — request one image per job",
	yuanbaoReferences:
		'Yuanbao image generation takes at most 10 reference images (asked for {count}); the site keeps the first 10 and toasts 最多上传10张图片',
	yuanbaoReferenceType: 'Yuanbao reference images must be PNG/JPEG/WebP/BMP/GIF',
	yuanbaoRatio: 'Yuanbao image generation has no {ratio} ratio; the site offers {ratios}',
} as const
