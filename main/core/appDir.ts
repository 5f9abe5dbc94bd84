import { fileURLToPath } from 'node:url'

/** Where the app is installed. The built main process lies two folders below it, and so does this file. */
export const appDir = fileURLToPath(new URL('../..', import.meta.url).href)
