/*
 * Checks how events and the user's messages are folded into the items of a chat, and which events
 * a chat accepts. Most tests send a few events through `fold`, which calls `appendEvent` for each
 * one, and then compare the texts, states or ids of the items. Lists made in one step are often
 * the start of the next, as in a real session.
 */
import { expect, test } from 'vitest'
import type { AgentEvent } from './agentEvent'
import {
	appendEvent,
	appendUserMessage,
	appendWarn,
	eventBelongsToSession,
	expirePendingPermissions,
	markPlan,
	userAskedToCreate,
} from './chatFold'
import type { ChatItem } from './chatItem'

const say = (text: string): AgentEvent => ({ type: 'message_delta', text })
const think = (text: string): AgentEvent => ({ type: 'thought', text })
const plan = (planId: string): AgentEvent => ({
	type: 'canvas_plan',
	planId,
	canvasId: 'c1',
	ops: [],
	summary: 'Two pictures',
})
const tool = (title: string, status: 'pending' | 'done' = 'pending'): AgentEvent => ({
	type: 'tool_call',
	id: 't1',
	title,
	status,
})

/** Folds events into chat items whose ids are counted from 1. Fails if a list is changed in place. */
function fold(events: AgentEvent[], before: ChatItem[] = []): ChatItem[] {
	// Counting goes on from the items that are already there, so after two items the next new one
	// gets the id "3".
	let made = before.length
	// Each list is frozen before it is handed on, so a `push` or an assignment to it would throw.
	// The freeze is shallow and doesn't protect the items themselves.
	return events.reduce((items, event) => appendEvent(Object.freeze(items), event, () => `${++made}`), before)
}

const textsOf = (items: ChatItem[]) => items.map((item) => ('text' in item ? `${item.kind}: ${item.text}` : item.kind))

test('an answer grows until something else comes', () => {
	const growing = fold([say('A '), say('cat '), say('sits.')])
	expect(growing).toEqual([{ kind: 'message', id: '1', role: 'assistant', text: 'A cat sits.', open: true }])
	// The end of a turn closes the answer but keeps its id and text.
	expect(fold([{ type: 'turn_end' }], growing)).toEqual([{ ...growing[0], open: false }])

	// Only the last item can grow. The thought comes in between, so "A cat" begins a new message
	// although the first one is still open.
	const parted = fold([say('Let me see'), think('Hm, '), think('a cat'), say('A cat')])
	expect(textsOf(parted)).toEqual(['message: Let me see', 'thought: Hm, a cat', 'message: A cat'])
	// Without the end of the turn, this would be the single message "OneTwo".
	expect(textsOf(fold([say('One'), { type: 'turn_end' }, say('Two')]))).toEqual(['message: One', 'message: Two'])
})

test('whatever stands for itself closes what was growing', () => {
	// Both items are still open here, since a message doesn't close the thought before it. The
	// loop thus shows that all open items are closed, not just the last.
	const growing = fold([think('Hm'), say('Well')])
	for (const items of [
		fold([plan('p1')], growing),
		fold([{ type: 'error', message: 'Gone' }], growing),
		appendUserMessage(growing, 'Stop', () => 'u'),
		appendWarn(growing, 'Careful', () => 'w'),
	]) {
		expect(items).toHaveLength(3)
		expect(items.some((item) => 'open' in item && item.open)).toBe(false)
	}
})

test('a failure that also comes as a notice is said once', () => {
	const notice = (text: string): AgentEvent => ({ type: 'system_notice', text, tone: 'warning' })
	// Only a notice that directly follows an error with the same text is dropped; "Ended" differs
	// and is kept.
	const items = fold([{ type: 'error', message: 'Too many calls' }, notice('Too many calls'), notice('Ended')])
	expect(textsOf(items)).toEqual(['error: Too many calls', 'system: Ended'])
})

test('a tool call keeps its place and its id', () => {
	// The second call has the same tool id, so it updates the first item in place. It neither
	// moves behind the message nor uses up a new id.
	const items = fold([tool('Read a file'), say('Reading'), tool('Read cat.txt', 'done')])
	expect(items).toHaveLength(2)
	expect(items[0]).toEqual({ kind: 'tool', id: '1', toolCallId: 't1', title: 'Read cat.txt', status: 'done' })
})

test('plans and permissions keep how they were decided', () => {
	const request: AgentEvent = { type: 'permission_request', requestId: 'r1', title: 'rm -rf build', options: [] }
	const items = fold([plan('p1'), plan('p2'), request])
	const states = (list: ChatItem[]) => list.map((item) => ('state' in item ? item.state : ''))
	expect(states(items)).toEqual(['pending', 'pending', 'pending'])

	const decided = markPlan(items, 'p1', 'applied')
	// Expiring touches permissions only, so the undecided plan `p2` goes on waiting.
	expect(states(expirePendingPermissions(decided))).toEqual(['applied', 'pending', 'expired'])

	const settle = (requestId: string): AgentEvent => ({ type: 'permission_settled', requestId, outcome: 'denied' })
	// An answer to an unknown request changes nothing and adds no item.
	expect(fold([settle('another')], items)).toEqual(items)
	expect(states(fold([settle('r1')], items)).at(-1)).toBe('denied')
})

test('a message names its attachments only when it has some', () => {
	const file = { name: 'cat.png', mimeType: 'image/png' }
	expect(appendUserMessage([], 'Look', () => 'u', [file])[0]).toHaveProperty('attachments', [file])
	expect(appendUserMessage([], 'Look', () => 'u', [])[0]).not.toHaveProperty('attachments')
})

// "MAKE" shows that case doesn't matter. The last row has 画 only within 画布, so reading the canvas
// isn't taken for a wish to draw.
test.each([
	['Please MAKE a poster', true],
	['Add an arrow', true],
	['给我画一只猫', true],
	['What is on the canvas?', false],
	['读取当前画布', false],
])('who says "%s" wants something new: %s', (text, isWanted) => {
	expect(userAskedToCreate(text)).toBe(isWanted)
})

test('a plan belongs to its canvas, all else to its session', () => {
	const shown = { sessionId: 's1', canvasId: 'c1' }
	// The session is another one, but the canvas decides for plans.
	expect(eventBelongsToSession({ sessionId: 'another', event: plan('p1') }, shown)).toBe(true)
	// The reverse: the right session doesn't help a plan whose canvas isn't shown.
	expect(eventBelongsToSession({ sessionId: 's1', event: plan('p1') }, { ...shown, canvasId: 'c2' })).toBe(false)
	expect(eventBelongsToSession({ sessionId: 'another', event: say('Hi') }, shown)).toBe(false)
	expect(eventBelongsToSession({ sessionId: 's1', event: say('Hi') }, shown)).toBe(true)
})
