import { expect, test } from 'vitest'
import { cookieHeader, readSetCookie, type StoredCookie } from './cookies'

test.each<[string, Partial<StoredCookie>, string, boolean]>([
	['its own host', { domain: 'a.cn' }, 'https://a.cn/x', true],
	['a host below', { domain: 'a.cn' }, 'https://cdn.a.cn/x', false],
	['a host below, when it is meant for them', { domain: '.a.cn' }, 'https://cdn.a.cn/x', true],
	['a host that only ends like it', { domain: '.a.cn' }, 'https://ba.cn/x', false],
	['its path', { path: '/media' }, 'https://a.cn/media/1.png', true],
	['a path that only begins like it', { path: '/media' }, 'https://a.cn/mediation', false],
	['an open connection', { secure: true }, 'http://a.cn/', false],
])('a cookie for %s', (_, cookie, address, isSent) => {
	const stored = { name: 'who', value: 'mei', domain: 'a.cn', path: '/', secure: false, ...cookie }
	expect(cookieHeader([stored], address)).toBe(isSent ? 'who=mei' : '')
})

test('what an answer sets is read as it was written', () => {
	expect(
		readSetCookie('a=b=c; Domain=a.cn; path=/x; HttpOnly; SameSite=none; Max-Age=60', 'https://a.cn/'),
	).toMatchObject({
		name: 'a',
		value: 'b=c',
		domain: 'a.cn',
		path: '/x',
		httpOnly: true,
		secure: false,
		sameSite: 'None',
		expires: expect.closeTo(Date.now() / 1000 + 60, 0),
	})
	expect(readSetCookie('a=; Expires=Thu, 01 Jan 1970 00:00:00 GMT', 'https://a.cn/')?.expires).toBe(1)
	expect(readSetCookie('; Path=/', 'https://a.cn/')).toBeUndefined()
})
