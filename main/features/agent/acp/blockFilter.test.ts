import { expect, test } from 'vitest'
import { ReplyFilter } from './blockFilter'

test.each([
	['a page', ['Here: <html><p>x</p></html> done'], 'Here:  done'],
	['an opening tag in pieces', ['Here: <arti', 'fact id="1">x</artifact>.'], 'Here: .'],
	['a closing tag in pieces', ['<html>x</ht', 'ml> done'], ' done'],
	['capitals and attributes', ['<HTML lang="en">x</html >a'], 'a'],
	['another tag that begins alike', ['a <htmlx>b'], 'a <htmlx>b'],
	['the wrong closing tag', ['<html>x</artifact>y</html>z'], 'z'],
	['a written call', ['a<tool_call>{"x":', '1}</tool_call>b<antml:invoke name="x">c</antml:invoke>d'], 'abd'],
	['a tag that is only talked about', ['Use the <html> element', ' for this.'], 'Use the <html> element for this.'],
	['a smaller-than sign', ['1 <', ' 2'], '1 < 2'],
])('people read a reply without its blocks: %s', (_what, chunks, shown) => {
	const filter = new ReplyFilter()
	expect(chunks.map((chunk) => filter.feed(chunk)).join('') + filter.flush()).toBe(shown)
	expect(filter.feed('The next turn') + filter.flush()).toBe('The next turn')
})
