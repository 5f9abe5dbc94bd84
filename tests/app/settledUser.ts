import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** No web service answers at this address, so the app accepts the stored sign-in. */
export const SETTLED_ENV = { VELLORA_WEB_URL: 'http://127.0.0.1:9' }

/** The canvas as soon as its board is loaded. Before that it accepts no input. */
export const OPEN_CANVAS = ':not([inert]) > [data-vellora-canvas-container]'

/** Writes the data of a user who has finished the first start. Start the app with `SETTLED_ENV`. */
export function settleUser(userData: string, board?: object): void {
	mkdirSync(userData, { recursive: true, mode: 0o700 })
	const write = (name: string, value: unknown) => writeFileSync(join(userData, name), JSON.stringify(value))
	write('onboarding.json', { completed: true, completedAt: 1 })
	write('telemetry.json', { consented: false, deviceId: 'test', sent: {} })
	const token = Buffer.from('t'.repeat(43)).toString('base64')
	write('auth.json', { blob: token, encrypted: false, user: { email: 'mei@example.com', name: 'Mei' } })
	if (board) write('canvas-default-canvas.json', board)
}

/** Like `settleUser`, with a storyboard. It has one scene with these shots. */
export function settleStoryboard(userData: string, shots: { desc: string; lens?: string }[], data: object = {}): void {
	const scene = {
		...{ index: 0, heading: 'EXT. SEA', summary: '', location: 'Sea', characters: [], timeOfDay: 'DAY', beats: [] },
		shots: shots.map((shot, index) => ({
			...{ number: index + 1, durationSec: 4, shotType: 'ws', movement: 'pan', lens: null },
			...{ characters: [], dialogue: [], narration: [], props: [], ...shot },
		})),
	}
	const node = { id: 'script', type: 'script', label: 'Board', layerId: 'main', x: 80, y: 60, width: 900, height: 640 }
	settleUser(userData, {
		nodes: [{ ...node, data: { stage: 'shots', ...data } }],
		edges: [],
		layers: [{ id: 'main', name: 'Main', visible: true, locked: false, color: '#10b981' }],
	})
	const script = { id: 's', createdAt: 1, updatedAt: 1, rawText: '', result: { title: '', scenes: [scene] } }
	writeFileSync(join(userData, 'scripts.json'), JSON.stringify([script]))
}
