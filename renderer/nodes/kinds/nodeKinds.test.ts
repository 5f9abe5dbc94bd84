// @vitest-environment jsdom
import { expect, test } from 'vitest'
import type { CanvasNode } from '#shared'
import { getBuiltinUi, registerNodeDef } from '../../canvas/registry/nodeRegistry'
import { nodeById, setNodes } from '../../canvas/store'
import { registerNodes } from '..'
import { changePresets, shapeNode } from '../overlay/outputPresets'
import { kindOfNode } from './nodeKinds'

// Has to run before the first lookup, because `nodeKind` throws for a kind that isn't registered.
registerNodes()

const node = (type: string, fields: Partial<CanvasNode> = {}): CanvasNode => {
	// The fields come last, so a case can override the defaults, such as the 200 by 100 size.
	return { id: 'n', type, label: '', x: 0, y: 0, width: 200, height: 100, layerId: 'layer-main', ...fields }
}

// A picture-like label or ratio counts only where `canLookLikeImage` is set. The model, music and
// prompt nodes therefore keep their kinds, while the flow, composer and library nodes become
// pictures.
test.each([
	['model3d', { label: 'image of a cat' }, 'model3d'],
	['gen_music', { data: { aspectRatio: '1:1' } }, 'music'],
	['prompt', { data: { aspectRatio: '1:1' } }, 'text'],
	['process', {}, 'flow'],
	['process', { data: { aspectRatio: '1:1' } }, 'image'],
	['ngrid_image', { data: { aspectRatio: '1:1' } }, 'image'],
	['asset_library', { data: { imageUrl: 'x' } }, 'image'],
])('a %s with %o is of the kind %s', (type, fields, kind) => {
	expect(kindOfNode(node(type, fields)).id).toBe(kind)
})

test('a plugin type that is drawn as a film works as one, bars included', () => {
	const def = { description: '', icon: 'Box', color: '', size: { width: 1, height: 1 } }
	// `clip` is in no kind's `types`, so `kindOfType` has to find its kind through the drawn body.
	registerNodeDef({ ...def, type: 'clip', label: 'Clip', ui: { body: { type: 'video' } } })
	expect(kindOfNode(node('clip')).id).toBe('video')
	expect(getBuiltinUi('clip')).toEqual(getBuiltinUi('video'))
	expect(getBuiltinUi('video')?.Bars).toBeDefined()
})

test('an empty node takes the shape of its ratio, one with results keeps theirs', () => {
	setNodes([node('video')])
	shapeNode('n')
	// Without results the 200 by 100 box gives way to 9:16, since 180 / 320 = 9 / 16.
	expect(nodeById('n')).toMatchObject({ width: 180, height: 320, data: { aspectRatio: '9:16' } })
	changePresets('n', { aspectRatio: '16:9' }, '16:9 720P')
	const data = { aspectRatio: '16:9', resolution: '720P', durationSec: 5, audio: false, presetLabel: '16:9 720P' }
	expect(nodeById('n')).toMatchObject({ width: 320, height: 180, data })
	// The film kind doesn't list `imageCount` among its `presets`.
	expect(nodeById('n')?.data).not.toHaveProperty('imageCount')

	setNodes([node('image', { width: 406, data: { assetUrls: ['a', 'b'], expanded: true } })])
	shapeNode('n')
	changePresets('n', { aspectRatio: '1:1' }, '1:1')
	// With results the new ratio is stored, but the box stays at 406 by 100.
	expect(nodeById('n')).toMatchObject({ width: 406, height: 100, data: { aspectRatio: '1:1' } })
})
