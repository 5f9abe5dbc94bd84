import * as z from 'zod'
import { validatedSend } from '../../ipc/procedures'

/** Lets a page write to the main process's console. */
export const loggerRouter = {
	info: validatedSend(z.string(), (message) => console.log(`[INFO] ${message}`)),
	error: validatedSend(z.string(), (message) => console.error(`[ERROR] ${message}`)),
	warn: validatedSend(z.string(), (message) => console.warn(`[WARN] ${message}`)),
}
