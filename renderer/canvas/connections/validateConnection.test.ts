/*
 * Checks the connection rules through the reasons that a user would read. `refusalOf` builds two
 * bare nodes from their types and returns the reason, or `undefined` if the edge is allowed. Since
 * a node's id is its type unless one is given, edges can name their ends by type.
 */
import { expect, test, vi } from 'vitest'
import type { CanvasEdge, CanvasNode } from '#shared'
import { CONNECTION_RULES } from './connectionRules'
import { hasWiredStyle, validateConnection } from './validateConnection'

// Any key yields `en-US`, the language of the reasons expected below.
vi.stubGlobal('localStorage', { getItem: () => 'en-US' })

const node = (type: string, id = type) => ({ id, type, label: `My ${type}` }) as CanvasNode
const edge = (sourceId: string, targetId: string) =>
	({ id: `${sourceId}-${targetId}`, sourceId, targetId }) as CanvasEdge
const refusalOf = (source: string, target: string, edges: CanvasEdge[] = []) => {
	const check = validateConnection(node(source), node(target), edges)
	return check.valid ? undefined : check.reason
}

// `image` to `image` is refused as one node, because both ends get the same id. `group`,
// `plugin:thing` and `toString` have no rule and count as `custom`.
test.each([
	['start', 'end', undefined],
	['end', 'process', '[My end] (End node) does not allow outgoing connections'],
	['process', 'start', '[My start] (Start node) does not allow incoming connections'],
	['database', 'note', '[My database] cannot connect to a Annotation node type'],
	['note', 'image', '[My note] cannot connect to a image type'],
	['image', 'process', '[My process] cannot accept input from a image type'],
	['image', 'custom', undefined],
	['group', 'image', undefined],
	['plugin:thing', 'video', undefined],
	['toString', 'video', undefined],
	['image', 'image', 'A node cannot connect to itself'],
])('%s to %s', (source, target, reason) => {
	expect(refusalOf(source, target)).toBe(reason)
})

test('an edge exists once in each direction', () => {
	const edges = [edge('prompt', 'image')]
	expect(refusalOf('prompt', 'image', edges)).toBe('An identical connection already exists between these two nodes')
	expect(refusalOf('image', 'prompt', edges)).toBeUndefined()
})

test('limits of a rule hold on both ends', () => {
	// These objects are changed for the rest of the file, so cases that need `start` or `video`
	// without limits belong above.
	const { start, video } = CONNECTION_RULES
	Object.assign(start, { maxOutputs: 1 })
	Object.assign(video, { maxInputs: 2 })
	const edges = [edge('start', 'end'), edge('image', 'video'), edge('audio', 'video')]
	expect(refusalOf('start', 'process', edges)).toBe('[My start] has reached the maximum outgoing connections (1)')
	expect(refusalOf('prompt', 'video', edges)).toBe('[My video] has reached the maximum incoming connections (2)')
})

test('a wired style is found by the type of the source', () => {
	const nodes = [node('style'), node('prompt'), node('image')]
	expect(hasWiredStyle('image', nodes, [edge('style', 'image')])).toBe(true)
	// The second edge leads from the image to the style, so it doesn't count.
	expect(hasWiredStyle('image', nodes, [edge('prompt', 'image'), edge('image', 'style')])).toBe(false)
})
