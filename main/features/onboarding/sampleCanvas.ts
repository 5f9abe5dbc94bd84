import type { Board } from '#shared'
import { loadBoardFile, writeBoardFile } from '../canvas/store'

const WELCOME_TEXT = `# 欢迎来到 Vellora

这是一张示例画布 —— 直接运行右侧节点试一次生成,删掉它,换上你自己的想法。`

function sampleBoard(now: number): Board {
	const layerId = `layer-sample-${now}`
	return {
		nodes: [
			{
				id: `node-sample-welcome-${now}`,
				type: 'note',
				label: '欢迎',
				x: 80,
				y: 80,
				width: 320,
				height: 200,
				layerId,
				data: { markdown: WELCOME_TEXT },
			},
			{
				id: `node-sample-gen-${now}`,
				type: 'image',
				label: '第一张图',
				x: 460,
				y: 80,
				width: 320,
				height: 220,
				layerId,
				data: { model: 'FLUX.1-schnell', prompt: 'a red apple on a table' },
			},
		],
		edges: [],
		layers: [{ id: layerId, name: '示例', visible: true, locked: false, color: '#0284c7' }],
	}
}

/** Puts the sample on a canvas that has no nodes yet, on the active one when none is named. */
export async function seedSampleCanvas(canvasId?: string): Promise<{ seeded: boolean }> {
	const board = await loadBoardFile(canvasId)
	if (board?.nodes?.length) return { seeded: false }
	await writeBoardFile(sampleBoard(Date.now()), canvasId)
	return { seeded: true }
}
