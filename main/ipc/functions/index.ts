import { canvasRouter } from '../../features/canvas/canvasRouter'
import type { ProcedureTree } from '../procedures'
import { counterRouter } from './counterRouter'
import { localeRouter } from './localeRouter'
import { loggerRouter } from './loggerRouter'
import { secretsRouter } from './secretsRouter'
import { systemRouter } from './systemRouter'
import { windowRouter } from './windowRouter'
import { windowsRouter } from './windowsRouter'

/** Every procedure that pages can call. A feature adds its namespace here, one line each. */
export const ipcRouter = {
	canvas: canvasRouter,
	counter: counterRouter,
	locale: localeRouter,
	logger: loggerRouter,
	secrets: secretsRouter,
	system: systemRouter,
	window: windowRouter,
	windows: windowsRouter,
} satisfies ProcedureTree

export type IpcRouter = typeof ipcRouter
