import { beforeEach, expect, test, vi } from 'vitest'
import { findProxy } from './findProxy'

const PROXY = 'http://office:8080'
const VARIABLES = ['http_proxy', 'https_proxy', 'all_proxy', 'no_proxy']

beforeEach(() => {
	for (const name of VARIABLES) {
		vi.stubEnv(name, undefined)
		vi.stubEnv(name.toUpperCase(), undefined)
	}
	return () => vi.unstubAllEnvs()
})

test.each<[variables: Record<string, string>, address: string, proxy: string | undefined]>([
	[{ http_proxy: PROXY }, 'https://api.example/v1', 'http://office:8080/'],
	[{ HTTPS_PROXY: PROXY }, 'https://api.example', 'http://office:8080/'],
	[{ HTTPS_PROXY: PROXY }, 'http://api.example', undefined],
	[{ https_proxy: '', ALL_PROXY: 'socks5h://office:1080' }, 'https://api.example', 'socks5://office:1080'],
	// Many users write the address without `http://`.
	[{ https_proxy: 'mei:p%40ss@127.0.0.1:7890' }, 'https://api.example', 'http://mei:p%40ss@127.0.0.1:7890/'],
	[{ http_proxy: PROXY }, 'http://localhost:11434', undefined],
	[{ http_proxy: PROXY }, 'http://127.0.0.2', undefined],
	[{ http_proxy: PROXY }, 'http://[::1]:11434', undefined],
	[{ http_proxy: PROXY }, 'http://192.168.1.5:11434', 'http://office:8080/'],
	[{ http_proxy: PROXY, NO_PROXY: 'other, .example' }, 'https://api.example', undefined],
	[{ http_proxy: PROXY, no_proxy: 'example' }, 'https://counterexample', 'http://office:8080/'],
	[{ http_proxy: PROXY, no_proxy: 'api.example:443' }, 'https://api.example', undefined],
	[{ http_proxy: PROXY, no_proxy: 'api.example:443' }, 'http://api.example', 'http://office:8080/'],
	[{ http_proxy: PROXY, no_proxy: '192.168.0.0/16' }, 'http://192.168.1.5', undefined],
	[{ http_proxy: PROXY, no_proxy: '192.168.*' }, 'http://192.168.1.5', undefined],
	[{ http_proxy: PROXY, no_proxy: '*' }, 'https://api.example', undefined],
	[{ http_proxy: PROXY, no_proxy: '<local>' }, 'http://intranet', undefined],
])('with %o, %s is reached through %s', async (variables, address, proxy) => {
	for (const [name, value] of Object.entries(variables)) vi.stubEnv(name, value)
	expect((await findProxy(address))?.href).toBe(proxy)
})

test('an address that cannot be read is reported without its password', async () => {
	vi.stubEnv('http_proxy', 'http://mei:se#cret@office')
	const failure = await findProxy('http://api.example').catch((error) => error)
	expect(failure.message).toContain('proxy')
	expect(JSON.stringify({ ...failure, message: failure.message, stack: failure.stack })).not.toMatch(/se#cret|mei/)
})
