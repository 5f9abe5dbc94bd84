/*
 * Checks that a change made through a settings router is told to the windows. `desktop` is
 * replaced by a stub whose `documents.push` writes down the event names, and each router call must
 * then leave exactly one event, the expected one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { agentRouter } from './features/agent/agentRouter'
import { routesRouter } from './features/providers/routesRouter'
import { storageRouter } from './features/storage/storageRouter'
import { stylesRouter } from './features/styles/stylesRouter'

/**
 * `vi.mock` is moved above the imports, so the array that its factory refers to is hoisted too.
 */
const told = vi.hoisted(() => [] as string[])
vi.mock('./core/desktop', async (original) => ({
	...(await original<object>()),
	desktop: () => ({
		windows: [{ id: 1 }],
		documents: { push: (_pageIds: number[], event: string) => told.push(event) },
	}),
}))
// Empties the array in place, so that an event of one case doesn't count in the next.
beforeEach(() => void told.splice(0))

const context = { senderId: 1 }
const route = { task: 'text', providerId: 'own', modelId: 'small' } as const

test.each([
	['a style is saved', 'styles:changed', () => stylesRouter.upsert.handle([{ name: 'Mine' }], context)],
	['a bucket is set up', 'storage:changed', () => storageRouter.upsertConfig.handle([{ kind: 'tos' }], context)],
	['a task gets a model', 'providers:changed', () => routesRouter.set.handle([route], context)],
	['an agent is chosen', 'agent:settings-changed', () => agentRouter.setSettings.handle([{}], context)],
	['a task loses it', 'providers:changed', () => routesRouter.clear.handle([{ task: 'text' }], context)],
])('when %s, every window hears %s', async (_what, event, change) => {
	await change()
	expect(told).toEqual([event])
})
