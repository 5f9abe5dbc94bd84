import ipaddr from 'ipaddr.js'
import { Failure, type Reason, reason } from '#shared'
import { type ProxySettings, readSystemProxy } from '../shell'

/** People join other networks while the app runs. */
const SYSTEM_SETTINGS_AGE_MS = 30_000

/** The proxy that leads to an address, with the login that it wants: not for logs. Undefined: go there directly. */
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

/** They go before the system's settings. */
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

/** Exceptions are domains with all below them, addresses, networks such as 10.0.0.0/8, or hold a "*". */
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
	// The text itself may hold a password.
	throw new Failure(reason('proxyInvalid'))
}

/** Why a proxy that answered with this status let nobody through. */
export const proxyRefusal = (proxy: string, status: string): Reason =>
	status === '407' ? reason('proxyLogin', { proxy }) : reason('proxyRefused', { proxy, status })
