import ipaddr from 'ipaddr.js'
import { Failure, type Reason, reason } from '#shared'
import { type ProxySettings, readSystemProxy } from '../shell'

/** How long the system's settings are reused. They may change when the user joins another network. */
const SYSTEM_SETTINGS_AGE_MS = 30_000

/** The proxy for an address, or `undefined` if none is needed. It may contain a password, so it must not be logged. */
export async function findProxy(address: string): Promise<URL | undefined> {
	const { protocol, hostname, port } = new URL(address)
	const host = hostname.replace(/^\[|\]$/g, '')
	if (isThisComputer(host)) return undefined
	const isSecure = protocol === 'https:' || protocol === 'wss:'
	const { http, https, except = '' } = proxyVariables() ?? (await systemSettings())
	const proxy = isSecure ? https : http
	const exceptions = `${except},${variable('no_proxy')}`.split(/[\s,;]+/).filter(Boolean)
	const isExcepted = exceptions.some((exception) => covers(exception, host, port || (isSecure ? '443' : '80')))
	return proxy && !isExcepted ? parseProxy(proxy) : undefined
}

const variable = (name: string): string => process.env[name] || process.env[name.toUpperCase()] || ''

/** The proxies in the environment variables. If there are any, the system's settings are ignored. */
export function proxyVariables(): ProxySettings | undefined {
	const http = variable('http_proxy') || variable('all_proxy')
	const https = variable('https_proxy') || variable('all_proxy') || http
	return https ? { http, https, except: variable('no_proxy') } : undefined
}

let system: { settings: Promise<ProxySettings>; askedAt: number } | undefined

function systemSettings(): Promise<ProxySettings> {
	if (!system || performance.now() - system.askedAt > SYSTEM_SETTINGS_AGE_MS) {
		system = { settings: readSystemProxy(), askedAt: performance.now() }
	}
	return system.settings
}

function isThisComputer(host: string): boolean {
	if (!ipaddr.isValid(host)) return /(^|\.)localhost$/.test(host)
	return ['loopback', 'unspecified', 'linkLocal'].includes(ipaddr.process(host).range())
}

/**
 * Whether an exception applies to this host. An exception can be a domain, which includes its subdomains, an IP
 * address, a network such as 10.0.0.0/8, or a pattern with "*".
 */
function covers(exception: string, host: string, port: string): boolean {
	if (exception === '<local>') return !/[.:]/.test(host)
	if (ipaddr.isValidCIDR(exception)) {
		if (!ipaddr.isValid(host)) return false
		const address = ipaddr.process(host)
		const network = ipaddr.parseCIDR(exception)
		return address.kind() === network[0].kind() && address.match(network)
	}
	const domain = exception.toLowerCase().replace(/^\*?\./, '')
	const pattern = domain.replace(/[^\w*]/g, '\\$&').replaceAll('*', '.*')
	const covered = new RegExp(domain.includes('*') ? `^${pattern}$` : `^(.+\\.)?${pattern}$`)
	return covered.test(host) || covered.test(`${host}:${port}`)
}

function parseProxy(text: string): URL {
	const address = (text.includes('://') ? text : `http://${text}`).replace(/^socks5h?:/, 'socks5:')
	const proxy = URL.canParse(address) ? new URL(address) : undefined
	if (proxy && ['http:', 'https:', 'socks5:', 'socks:'].includes(proxy.protocol)) return proxy
	// The error doesn't quote the text, which may contain a password.
	throw new Failure(reason('proxyInvalid'))
}

/** The reason to show when a proxy has refused a connection with this status. */
export const proxyRefusal = (proxy: string, status: string): Reason =>
	status === '407' ? reason('proxyLogin', { proxy }) : reason('proxyRefused', { proxy, status })
