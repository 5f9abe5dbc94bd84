/*
 * Feeds sample listings straight to the four parsers, so no system is asked for its settings. Each
 * sample is a function whose argument fills in the switch for the proxy, so one text serves for
 * both on and off.
 */
import { expect, test } from 'vitest'
import { readGnomeProxy, readKdeProxy, readMacProxy, readWindowsProxy } from './systemProxy'

const gnome = (mode: string) => `org.gnome.system.proxy autoconfig-url ''
org.gnome.system.proxy ignore-hosts ['localhost', '10.0.0.0/8']
org.gnome.system.proxy mode '${mode}'
org.gnome.system.proxy.http authentication-password 'p@ss'
org.gnome.system.proxy.http authentication-user 'mei'
org.gnome.system.proxy.http host 'office'
org.gnome.system.proxy.http port 8080
org.gnome.system.proxy.http use-authentication true
org.gnome.system.proxy.https host ''
org.gnome.system.proxy.https port 0
org.gnome.system.proxy.socks host 'office'
org.gnome.system.proxy.socks port 1080
`

const kde = (type: number) => `[Proxy Settings]
NoProxyFor=localhost,.example
ProxyType=${type}
httpProxy=http://office 8080
httpsProxy=http://office:8443
socksProxy=
`

const mac = (enabled: number) => `<dictionary> {
  ExceptionsList : <array> {
    0 : *.local
    1 : 169.254/16
  }
  ExcludeSimpleHostnames : 1
  HTTPEnable : 0
  HTTPSEnable : ${enabled}
  HTTPSPort : 7890
  HTTPSProxy : 127.0.0.1
  SOCKSEnable : 0
}
`

/**
 * The `\r` of each line end must stay out of the values. The parser's `.` stops before it.
 */
const windows = (enabled: number, server = '127.0.0.1:7890') =>
	`
HKEY_CURRENT_USER\\Software\\Microsoft\\Windows\\CurrentVersion\\Internet Settings
    ProxyEnable    REG_DWORD    0x${enabled}
    ProxyServer    REG_SZ    ${server}
    ProxyOverride    REG_SZ    localhost;10.*;<local>
`.replaceAll('\n', '\r\n')

test("each system's own words for a proxy are understood, and that it is switched off", () => {
	// The HTTPS host is empty, so `https` falls back to SOCKS. The password's `@` is encoded, or
	// it would look like the end of the login.
	expect(readGnomeProxy(gnome('manual'))).toEqual({
		http: 'mei:p%40ss@office:8080',
		https: 'socks5://office:1080',
		except: 'localhost,10.0.0.0/8',
	})
	expect(readKdeProxy(kde(1))).toEqual({
		http: 'http://office:8080',
		https: 'http://office:8443',
		except: 'localhost,.example',
	})
	// HTTP and SOCKS are both off, so `http` has nothing to fall back to. `ExcludeSimpleHostnames`
	// adds the `<local>`.
	expect(readMacProxy(mac(1))).toEqual({ http: '', https: '127.0.0.1:7890', except: '*.local,169.254/16,<local>' })
	const except = 'localhost;10.*;<local>'
	expect(readWindowsProxy(windows(1))).toEqual({ http: '127.0.0.1:7890', https: '127.0.0.1:7890', except })
	// The SOCKS address goes unused, because the list names both other protocols.
	expect(readWindowsProxy(windows(1, 'http=a:1;https=b:2;socks=c:3'))).toEqual({ http: 'a:1', https: 'b:2', except })

	expect([readGnomeProxy(gnome('none')), readKdeProxy(kde(0)), readWindowsProxy(windows(0))]).toEqual([{}, {}, {}])
	// The macOS exceptions are returned even without a proxy, so only the addresses are compared.
	expect(readMacProxy(mac(0))).toMatchObject({ http: '', https: '' })
})
