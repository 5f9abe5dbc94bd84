// @vitest-environment jsdom
import { cleanup, fireEvent, render } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { type ChatItem, type JobRecord, reasonText } from '#shared'
import { answerPages } from '../../tests/answerPages'
import { LocaleProvider } from '../core/locale'
import { Reply } from './Reply'
import { TranscriptEntry } from './TranscriptEntry'
import { useAgent } from './useAgent'

// The tests compare English words, so the locale must be set before anything is rendered.
beforeEach(() => localStorage.setItem('vellora:locale', 'en-US'))

/**
 * Each test gives only the fields it is about, which is why the cast is needed. The id is '1'
 * unless the item brings its own.
 */
const show = (item: object) =>
	render(
		<LocaleProvider>
			<TranscriptEntry item={{ id: '1', ...item } as ChatItem} isAnimating={false} />
		</LocaleProvider>,
	).container

// Each row holds a text, what its HTML must contain and what it must not. A picture from the web
// becomes a link, while one from the app's own assets is drawn. Raw tags are not rendered as tags.
// Bold text may end in a full-width colon right before a letter, which plain CommonMark would
// leave as asterisks. Single tildes between numbers strike nothing out, and a code span that was
// never closed still becomes code.
test.each([
	['![a cat](https://example.com/x.png?q=secret)', '<a href="https://example.com/x.png?q=secret"', '<img'],
	['![](vellora-asset://asset/cat.png)', '<img alt="" src="vellora-asset://asset/cat.png"', '<a '],
	['<img src="https://example.com/x.png"> <b>x</b>', '&lt;b&gt;x&lt;/b&gt;', '<img'],
	['[run](javascript:alert(1))', 'run', 'javascript:'],
	['**重点：**这里', '<strong>重点：</strong>这里', '**'],
	['（约3）~5次，10~（15）分钟', '（约3）~5次，10~（15）分钟', '<del'],
	['An open `code', '<code>code</code>', '`'],
])('%j becomes %s', (text, expected, forbidden) => {
	const { innerHTML } = render(<Reply text={text} isAnimating={false} />).container
	expect(innerHTML).toContain(expected)
	expect(innerHTML).not.toContain(forbidden)
})

const allow = { id: 'a', label: 'Allow', kind: 'allow_once' }
const reject = { id: 'r', label: 'Reject', kind: 'reject_once' }
// The card adds "Deny" itself as long as no option refuses. Once the agent offers "Reject", a
// second way to refuse would be one too many.
test.each([
	['has no options', [], ['Deny']],
	['can only be allowed', [allow], ['Allow', 'Deny']],
	['can be refused by the agent itself', [allow, reject], ['Allow', 'Reject']],
])('a request that %s', (_, options, buttons) => {
	const card = show({ kind: 'permission', requestId: 'p', title: 'rm -rf build', options, state: 'pending' })
	expect([...card.querySelectorAll('button')].map((button) => button.textContent)).toEqual(buttons)
})

test('a double click on one question never answers the next', () => {
	const answerPermission = vi.fn(() => ({ success: true as const }))
	answerPages({ agent: { answerPermission } })
	useAgent.setState({ session: { id: 's', cliId: '', cliName: '', traceId: '' } })
	const card = show({ kind: 'permission', requestId: 'next', title: 'Two films', options: [allow], state: 'pending' })
	// `detail` counts the clicks in quick succession, so 2 is the second half of a double click.
	// Its first half may have answered the question that stood here before.
	fireEvent.click(card.querySelector('button')!, { detail: 2 })
	expect(answerPermission).not.toHaveBeenCalled()
	// A single click still answers, so the button isn't simply dead.
	fireEvent.click(card.querySelector('button')!, { detail: 1 })
	expect(answerPermission).toHaveBeenCalledOnce()
})

test('a long request is cut until somebody wants to read all of it', () => {
	// 3 + 20 × 12 = 243 characters. The whole title is in the DOM even while it is cut, because
	// only the CSS class shortens it. The test therefore looks for the class, not for a shorter
	// text.
	const title = `rm ${'a/long/path '.repeat(20)}`
	const card = show({ kind: 'permission', requestId: 'p', title, options: [], state: 'pending' })
	expect(card.querySelector('.line-clamp-4')?.textContent).toBe(title)
	fireEvent.click(card.querySelector('[aria-expanded=false]')!)
	expect(card.querySelector('.line-clamp-4')).toBeNull()
})

// A missing total is the sum of both directions, 1200 + 300 = 1500. A total of 0 shows nothing at
// all.
test.each([
	[{ inputTokens: 1200, outputTokens: 300 }, '↑1200 ↓300 1500 tokens'],
	[{ totalTokens: 0 }, ''],
	[{ totalTokens: 7 }, '7 tokens'],
])('a turn that took %j', (usage, line) => {
	expect(show({ kind: 'usage', ...usage }).textContent).toBe(line)
})

test('a plan tells what it changes', () => {
	// The index serves as the id, so these are three different nodes: two added and one moved,
	// which counts as changed.
	const ops = ['add_node', 'add_node', 'move_node'].map((op, id) => ({ op, id }))
	const item = { kind: 'plan', planId: 'p', summary: '', ops, state: 'expired' }
	// `textContent` joins the title, the changes and the state without spaces.
	expect(show(item).textContent).toBe('Canvas change proposal2 nodes added · 1 node changedExpired')
	expect(show({ ...item, ops: [{ op: 'layout' }] }).textContent).toContain('proposallayout re-arranged')
	expect(show({ ...item, state: 'auto' }).textContent).toContain('Applied automatically (Ctrl+Z to undo)')
	expect(show({ ...item, outside: { name: 'Scribe' } }).textContent).toContain('Proposed by "Scribe", an agent outside')
})

test('who was led to a card is not led there again when they open the panel later', () => {
	const plan = { kind: 'plan', planId: 'p', summary: '', ops: [], state: 'applied' }
	// The id is the one that `show` gives its items, so this card is the one sought.
	useAgent.setState({ soughtItem: { id: '1' } })
	const card = show(plan).firstElementChild
	expect(document.activeElement).toBe(card)
	// Takes the focused card out of the page, so the focus falls back to the body. The test
	// doesn't reset `soughtItem`, so the first card must have used it up.
	cleanup()
	show(plan)
	expect(document.activeElement).toBe(document.body)
})

// Unpriced jobs are named beside a known price. With no known cost, one unpriced job makes the
// price unknown, while none makes the order free. Texts are named without a number.
test.each([
	[{ made: { image: 5, video: 1 }, costUsd: 0.575, unpriced: 0 }, '5 images and 1 video', '≈ $0.57'],
	[{ made: { image: 2 }, costUsd: 0.03, unpriced: 1 }, '2 images', '≈ $0.03, and 1 without a known price'],
	[{ made: { text: 1 }, costUsd: 0, unpriced: 1 }, 'texts', 'price unknown'],
	[{ made: { music: 1 }, costUsd: 0, unpriced: 0 }, '1 music track', 'free'],
])('an order of %j is asked about in words, and its plan says what a rejection costs', (order, things, price) => {
	const question = { kind: 'permission', requestId: 'p', title: 'Animals', options: [], order, state: 'pending' }
	expect(show(question).textContent).toContain(`Make ${things}? ${price}`)
	// `laterOrder` is made only when the plan is applied, whereas `order` is already being made
	// while the plan waits. Only the second can cost something despite a rejection.
	const plan = { kind: 'plan', planId: 'p', summary: '', ops: [], state: 'pending' }
	expect(show({ ...plan, laterOrder: order }).textContent).toContain(`Will be made once applied: ${things}, ${price}`)
	const { textContent } = show({ ...plan, order })
	expect(textContent).toContain(`Being made: ${things}, ${price}`)
	// Compares two booleans, so the warning must appear for a known or unknown price and must be
	// absent for a free order.
	expect(textContent?.includes('may still have to be paid')).toBe(price !== 'free')
})

test('a plan whose pictures are refused says why, and leads to where that is mended', async () => {
	// A reason with its details packed into a string, which the card has to turn back into words.
	const error = reasonText('wrongKey', { provider: 'My relay' })
	const refused = { id: 'cat', status: 'failed', error } as JobRecord
	answerPages({ jobs: { get: (id) => (id === refused.id ? refused : null) } })
	const order = { made: { image: 1 }, costUsd: 1, unpriced: 0 }
	const plan = { kind: 'plan', planId: 'p', summary: '', ops: [], order, jobIds: ['cat'], state: 'pending' }
	const card = show(plan)
	// The job's record arrives after the first render, so the text has to be waited for.
	await vi.waitFor(() => expect(card.textContent).toContain("1 couldn't be made: My relay does not accept"))
	expect(card.textContent).toContain('Open settings')
	expect(card.textContent).not.toContain('Being made')
})

test('a plan says how much is made when some of it is refused, also within one order', async () => {
	const picture = { type: 'image_gen', status: 'completed', costUsd: 0.04 }
	// Only the number of URLs matters, so their indexes stand in for them.
	const madeOf = (count: number) => ({ assetUrls: Array.from({ length: count }, (_, index) => `${index}`) })
	// Together these are the 10 images ordered: 1 for 'cat', 8 for 'dogs', of which 7 arrived, and
	// 1 for 'hen'. The `undefined` cost of 'hen' overrides the one spread from `picture`.
	const jobs: Record<string, object> = {
		cat: { ...picture, result: madeOf(1) },
		dogs: { ...picture, result: madeOf(7), costUsd: 0.28, error: reasonText('fewerMade', { made: 7, all: 8 }) },
		hen: { ...picture, status: 'failed', error: 'Too colourful', costUsd: undefined },
	}
	answerPages({ jobs: { get: (id) => ({ id, ...jobs[id] }) as JobRecord } })
	const order = { made: { image: 10 }, costUsd: 0.4, unpriced: 0 }
	const plan = { kind: 'plan', planId: 'p', summary: '', ops: [], order, state: 'pending' }
	const card = show({ ...plan, jobIds: ['cat', 'dogs', 'hen'] })
	// Counts what the completed jobs made, 1 + 7 = 8, and what they cost, 0.04 + 0.28 = 0.32,
	// instead of the 10 images and $0.40 ordered.
	await vi.waitFor(() => expect(card.textContent).toContain('Made: 8 images, ≈ $0.32'))
	expect(card.textContent).toContain("1 couldn't be made: Too colourful")
	cleanup()
	const other = show({ ...plan, jobIds: ['dogs'] })
	// A completed job can carry an error too, and its reason follows the price.
	await vi.waitFor(() => expect(other.textContent).toContain('Made: 7 images, ≈ $0.28Only 7 of 8 arrived'))
})

test('a plan whose film begins once it is applied says that its picture is made', async () => {
	// 'film' has no job yet and is answered with `null`. That must count as done, or the card
	// would wait for it and never say that the picture is made.
	answerPages({ jobs: { get: (id) => (id === 'cat' ? ({ id, status: 'completed' } as JobRecord) : null) } })
	const order = { made: { image: 1 }, costUsd: 0.02, unpriced: 0 }
	const laterOrder = { made: { video: 1 }, costUsd: 0.4, unpriced: 0 }
	const plan = { kind: 'plan', planId: 'p', summary: '', ops: [], jobIds: ['cat', 'film'], state: 'pending' }
	const card = show({ ...plan, order, laterOrder })
	// The job of 'cat' has neither a type nor a cost here, so these words can only come from
	// `order`.
	await vi.waitFor(() => expect(card.textContent).toContain('Made: 1 image, ≈ $0.02'))
	expect(card.textContent).toContain('Will be made once applied: 1 video, ≈ $0.40')
})
