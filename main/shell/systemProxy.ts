import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { findProgram } from './findProgram'
import { runHelper } from './runHelper'

/** Proxy addresses, with or without a scheme. They may contain a password, so they must not be logged. */
export interface ProxySettings {
	/** For addresses that begin with "http:". */
	http?: string
	https?: string
	/** Hosts that are reached without a proxy. The notation depends on the source, such as Windows or `NO_PROXY`. */
	except?: string
}

const WINDOWS_KEY = 'HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings'

/** The proxies in the system's settings. A proxy script (PAC) isn't run, so its choice stays unknown. */
export async function readSystemProxy(): Promise<ProxySettings> {
	const ask = async (program: string, ...args: string[]) =>
		(await runHelper(program, args, AbortSignal.timeout(1_000))).output
	try {
		if (process.platform === 'darwin') return readMacProxy(await ask('scutil', '--proxy'))
		if (process.platform === 'win32') return readWindowsProxy(await ask('reg', 'query', WINDOWS_KEY))
		if (process.env.XDG_CURRENT_DESKTOP?.includes('KDE')) {
			const folder = process.env.XDG_CONFIG_HOME || join(homedir(), '.config')
			return readKdeProxy(readFileSync(join(folder, 'kioslaverc'), 'utf8'))
		}
		const gsettings = findProgram('gsettings')
		return gsettings ? readGnomeProxy(await ask(gsettings, 'list-recursively', 'org.gnome.system.proxy')) : {}
	} catch {
		return {}
	}
}

/** Returns a function that finds the value for a name in the listing. It returns an empty text if there is none. */
function valuesOf(listing: string, line: RegExp): (name: string) => string {
	const values = new Map(Array.from(listing.matchAll(line), ([, name, value = '']) => [name, value.trim()]))
	return (name) => values.get(name) ?? ''
}

export function readGnomeProxy(listing: string): ProxySettings {
	const written = valuesOf(listing, /^org\.gnome\.system\.proxy\.?(\S* \S+) (.*)$/gm)
	const value = (name: string) => written(name).replace(/^['"]|['"]$/g, '')
	if (value(' mode') !== 'manual') return {}
	const place = (kind: string) => value(`${kind} host`) && `${value(`${kind} host`)}:${value(`${kind} port`)}`
	const login = ['user', 'password'].map((part) => encodeURIComponent(value(`http authentication-${part}`))).join(':')
	const http = place('http')
	const httpWithLogin = http && value('http use-authentication') === 'true' ? `${login}@${http}` : http
	const socks = place('socks') && `socks5://${place('socks')}`
	const https = place('https')
	return {
		http: httpWithLogin || socks,
		https: (https === http ? httpWithLogin : https) || socks,
		except: value(' ignore-hosts').replace(/[[\]'\s]/g, ''),
	}
}

export function readKdeProxy(file: string): ProxySettings {
	const value = valuesOf(file, /^(\w+)=(.*)$/gm)
	if (value('ProxyType') !== '1') return {}
	// The port stands behind a space.
	const place = (kind: string) => value(`${kind}Proxy`).replace(/ (?=\d+$)/, ':')
	const socks = place('socks').replace(/^socks:/, 'socks5:')
	return { http: place('http') || socks, https: place('https') || socks, except: value('NoProxyFor') }
}

export function readMacProxy(listing: string): ProxySettings {
	const value = valuesOf(listing, /^\s*(\w+) : (.*)$/gm)
	const place = (kind: string) =>
		value(`${kind}Enable`) === '1' ? `${value(`${kind}Proxy`)}:${value(`${kind}Port`)}` : ''
	const socks = place('SOCKS') && `socks5://${place('SOCKS')}`
	const exceptions = Array.from(listing.matchAll(/^\s*\d+ : (.*)$/gm), ([, host]) => host)
	if (value('ExcludeSimpleHostnames') === '1') exceptions.push('<local>')
	return { http: place('HTTP') || socks, https: place('HTTPS') || socks, except: exceptions.join() }
}

export function readWindowsProxy(listing: string): ProxySettings {
	const value = valuesOf(listing, /^\s+(\w+)\s+REG_\w+\s+(.*)$/gm)
	if (value('ProxyEnable') !== '0x1') return {}
	const server = value('ProxyServer')
	const except = value('ProxyOverride')
	// `ProxyServer` is one address for all protocols, or a list such as "http=…;https=…;socks=…".
	if (!server.includes('=')) return { http: server, https: server, except }
	const place = valuesOf(server, /(\w+)=([^;]*)/g)
	const socks = place('socks') && `socks5://${place('socks')}`
	return { http: place('http') || socks, https: place('https') || socks, except }
}
