import type { ProcedureTree } from '../procedures'
import { counterRouter } from './counterRouter'

/** Every procedure that pages can call. A feature adds its namespace here, one line each. */
export const ipcRouter = {
	counter: counterRouter,
} satisfies ProcedureTree

export type IpcRouter = typeof ipcRouter
