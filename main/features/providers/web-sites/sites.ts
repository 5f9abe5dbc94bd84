/** The addresses of a service that is used through its web site. */
interface Site {
	home: string
	signInPath: string
	/** Another host of the site, where it makes pictures and films. */
	studio?: string
	/** The domains whose cookies identify the user to the site. */
	cookieDomains: string[]
	/** Parts of the addresses of the site's results. They are only a preference, because sites move their media. */
	mediaHosts: { picture: string[]; film: string[] }
}

const SITES = {
	'doubao-web': {
		home: 'https://www.doubao.com',
		signInPath: '/chat/',
		cookieDomains: ['doubao.com'],
		mediaHosts: { picture: ['byteimg.com', 'imagex', 'tos-cn'], film: ['vlabvod.com', 'doubao-video', '/video/tos'] },
	},
	'yuanbao-web': {
		home: 'https://yuanbao.tencent.com',
		signInPath: '/',
		cookieDomains: ['yuanbao.tencent.com', 'tencent.com'],
		mediaHosts: { picture: ['/multimedia/', 'hunyuan-prod', 'myqcloud.com'], film: [] },
	},
	'qwen-web': {
		home: 'https://www.qianwen.com',
		signInPath: '/',
		studio: 'https://create.qianwen.com',
		cookieDomains: ['qianwen.com', 'aliyun.com'],
		mediaHosts: {
			picture: ['qianwen.com', 'alicdn.com', 'aliyuncs.com', 'quark.cn'],
			film: ['qianwen.com', 'alicdn.com', 'aliyuncs.com', 'quark.cn'],
		},
	},
	'chatgpt-web': {
		home: 'https://chatgpt.com',
		signInPath: '/',
		cookieDomains: ['chatgpt.com', 'openai.com'],
		mediaHosts: { picture: [], film: [] },
	},
} satisfies Record<string, Site>

export type SiteType = keyof typeof SITES

/** The site's addresses. An address of the provider's own replaces `home`, `studio` and `cookieDomains`. */
export function siteOf(type: SiteType, apiHost?: string): Site {
	const site: Site = SITES[type]
	// Users may leave out "https://", as in a browser.
	const address = apiHost && (/^https?:/i.test(apiHost) ? apiHost : `https://${apiHost}`)
	const own = address && URL.canParse(address) ? new URL(address) : undefined
	if (!own || own.origin === site.home) return site
	return { ...site, home: own.origin, studio: own.origin, cookieDomains: [own.hostname] }
}
