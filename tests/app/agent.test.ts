import { execFileSync } from 'node:child_process'
import type { Page } from 'puppeteer-core'
import { expect, test, vi } from 'vitest'
import type { ChatItem, StartedSession } from '../../packages/shared'
import { installAgent } from './agents/installAgent'
import { call } from './pageSteps'
import { SETTLED_ENV, settleUser } from './settledUser'
import { newUserData, openCanvas, startApp } from './startApp'

const canvasId = 'default-canvas'
const start = (page: Page) => call<StartedSession>(page, 'agent.startForCanvas', { canvasId })

/** Sends a message to the agent and waits for its answer or its error. */
async function say(page: Page, { sessionId, entryId }: StartedSession, text: string): Promise<string> {
	await call(page, 'agent.prompt', { sessionId, text })
	return await vi.waitFor(async () => {
		const chat = await call<ChatItem[]>(page, 'agent.loadTranscript', { canvasId, entryId })
		// Throwing makes `waitFor` try again, for up to 15 seconds. An error ends the wait at once
		// and is returned as text, so tests can compare it.
		const answer = chat.at(-1)
		if (answer?.kind === 'error') return answer.text
		if (answer?.kind !== 'message' || answer.role === 'user' || answer.open) throw new Error('No answer yet')
		return answer.text
	}, 15_000)
}

/**
 * Filtering by the folder leaves out agents that belong to other test runs.
 */
const agentsOf = (folder: string): string[] =>
	execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' })
		.split('\n')
		.filter((line) => line.includes('standInAgent.mjs') && line.includes(folder))

test('an agent answers, ends with the app, and remembers what was said, also when the app is killed', async () => {
	const agent = installAgent()
	const userData = newUserData()
	settleUser(userData)
	const env = { ...SETTLED_ENV, PATH: agent.path, SHELL: '' }
	const first = await startApp({ userData, env })
	const page = await first.page()
	await call(page, 'agent.setSettings', { defaultCliId: 'claude' })
	expect(await say(page, await start(page), 'die')).toBe('agent process exited (code 7)')
	expect(await say(page, await start(page), 'say Hello')).toBe('Hello')
	expect(first.log()).not.toContain('fatal')
	// The agent that died is gone, and only the one that answered still runs.
	expect(agentsOf(agent.folder)).toHaveLength(1)
	await first.quit()
	expect(agentsOf(agent.folder)).toEqual([])

	const { app: second, page: laterPage } = await openCanvas(userData, env)
	expect(await say(laterPage, await start(laterPage), 'recall')).toBe('You said: say Hello')
	// SIGKILL leaves the app no chance to save or to end its agent.
	second.process.kill('SIGKILL')
	// The third run uses the same user data, so this one must be gone first.
	await second.exit

	const third = await startApp({ userData, env })
	const lastPage = await third.page()
	expect(await say(lastPage, await start(lastPage), 'recall')).toBe('You said: say Hello | recall')
	// No agent of the killed app is left beside the new one.
	expect(agentsOf(agent.folder)).toHaveLength(1)
})
