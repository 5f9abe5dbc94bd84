import { join } from 'node:path'

/** Where the app is installed. The built main process lies two folders below it, and so does this file. */
export const appDir = join(import.meta.dirname, '../..')
