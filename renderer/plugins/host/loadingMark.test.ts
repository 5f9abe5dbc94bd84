// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { loadingMark } from './loadingMark'

test('only plugins whose page was ended are suspected, not those that were starting when people left', () => {
	for (const id of ['quick', 'stuck', 'slow']) loadingMark.set(id)
	loadingMark.clear('quick')
	// The second call gets an empty list because taking the suspects also removes them.
	expect([loadingMark.take(), loadingMark.take()]).toEqual([['stuck', 'slow'], []])
	const suspect = () => sessionStorage.getItem('vellora:running-plugin')
	expect([loadingMark.during('stuck', suspect), suspect()]).toEqual(['stuck', null])
	// Must come last: the module remembers having been left, so `next` is never stored.
	dispatchEvent(new Event('pagehide'))
	loadingMark.set('next')
	expect(loadingMark.take()).toEqual([])
})
