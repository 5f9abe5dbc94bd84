/*
 * Checks what an interruption does to a session's tool calls: to one that is running, to a later
 * one in the same turn, and to one in the next turn. The tool used for this only waits, and gives
 * up when its signal fires.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { userDataDir } from '../../../core/paths'
import { type AgentTool, succeed } from './agentTool'
import { SessionTools } from './sessionTools'

/** A tool that takes as long as its input says. */
const slow: AgentTool = {
	name: 'slow',
	description: 'Works for a while',
	inputSchema: { type: 'object', properties: {} },
	async run({ ms }, { signal }) {
		await pause(Number(ms), undefined, { signal })
		return succeed({})
	},
}

test('an interruption ends what the tools do, and the next turn has them again', async () => {
	const idle = { emit() {}, cancelTurn() {}, isOver: () => false, mayOrder: async () => true }
	const tools = new SessionTools({ sessionId: 's', canvasId: 'c', cwd: userDataDir, ...idle })
	tools.tools.push(slow)
	const call = (ms: number) => tools.run('slow', { ms }, new AbortController().signal)
	const running = call(600_000)
	// This holds without any `await`, because the call runs synchronously up to the point where it
	// is counted.
	expect(tools.isAtWork).toBe(true)
	tools.interrupt()
	expect(await running).toMatchObject({ ok: false })
	// A wait of 0 ms would succeed by itself. It fails because the signal has already fired when
	// the tool starts.
	expect(await call(0)).toMatchObject({ ok: false })
	expect(tools.isAtWork).toBe(false)
	tools.startTurn()
	expect(await call(0)).toMatchObject({ ok: true })
})
