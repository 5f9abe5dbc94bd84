import type { Board } from '#shared'
import { loadBoardFile, writeBoardFile } from '../canvas/store'

const TEXTS = {
	'zh-CN': {
		layer: '示例',
		welcome: '欢迎',
		text: `# 欢迎来到 Vellora

这是一张示例画布 —— 直接运行右侧节点试一次生成,删掉它,换上你自己的想法。`,
		picture: '第一张图',
	},
	'en-US': {
		layer: 'Sample',
		welcome: 'Welcome',
		text: `# Welcome to Vellora

This is a sample canvas. Run the node on the right to try a generation, then delete it and bring your own ideas.`,
		picture: 'First picture',
	},
}
export type SampleLocale = keyof typeof TEXTS

function sampleBoard(now: number, locale: SampleLocale): Board {
	const { layer, welcome, text, picture } = TEXTS[locale]
	const layerId = `layer-sample-${now}`
	return {
		nodes: [
			{
				id: `node-sample-welcome-${now}`,
				type: 'note',
				label: welcome,
				x: 80,
				y: 80,
				width: 320,
				height: 200,
				layerId,
				data: { text },
			},
			{
				id: `node-sample-gen-${now}`,
				type: 'image',
				label: picture,
				x: 460,
				y: 80,
				width: 320,
				height: 220,
				layerId,
				// No model is set, so the node takes one from a provider that the user has.
				data: { prompt: 'a red apple on a table' },
			},
		],
		edges: [],
		layers: [{ id: layerId, name: layer, visible: true, locked: false, color: '#0284c7' }],
	}
}

/** Puts the sample on a canvas that has no nodes yet, on the active one when none is named. */
export async function seedSampleCanvas(
	canvasId?: string,
	locale: SampleLocale = 'zh-CN',
): Promise<{ seeded: boolean }> {
	const board = await loadBoardFile(canvasId)
	if (board?.nodes?.length) return { seeded: false }
	await writeBoardFile(sampleBoard(Date.now(), locale), canvasId)
	return { seeded: true }
}
