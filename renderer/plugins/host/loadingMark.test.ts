// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { loadingMark } from './loadingMark'

test('only a plugin whose page was ended is blamed, not one that was starting when people left', () => {
	loadingMark.set('stuck')
	expect([loadingMark.take(), loadingMark.take()]).toEqual(['stuck', undefined])
	loadingMark.set('healthy')
	dispatchEvent(new Event('pagehide'))
	loadingMark.set('next')
	expect(loadingMark.take()).toBeUndefined()
})
