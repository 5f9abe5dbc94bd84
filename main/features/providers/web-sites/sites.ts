/** The services that are used through their web sites: where they are, and where their media lie. */
interface Site {
	home: string
	signInPath: string
	/** Another host of the site, where it makes pictures and films. */
	studio?: string
	/** The domains whose cookies tell who somebody is. */
	cookieDomains: string[]
	/** Parts of the addresses of its results. They only choose among several: sites move their media. */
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

/** The site as it is, or with the provider's own address in the place of all its hosts. */
export function siteOf(type: SiteType, apiHost?: string): Site {
	const site: Site = SITES[type]
	// People leave out the beginning, as in a browser.
	const address = apiHost && (/^https?:/i.test(apiHost) ? apiHost : `https://${apiHost}`)
	const own = address && URL.canParse(address) ? new URL(address) : undefined
	if (!own || own.origin === site.home) return site
	return { ...site, home: own.origin, studio: own.origin, cookieDomains: [own.hostname] }
}
