import { extname } from 'node:path'

const TYPES: Record<string, string> = {
	'.html': 'text/html; charset=utf-8',
	'.js': 'text/javascript; charset=utf-8',
	'.mjs': 'text/javascript; charset=utf-8',
	'.css': 'text/css; charset=utf-8',
	'.json': 'application/json',
	'.svg': 'image/svg+xml',
	'.png': 'image/png',
	'.ico': 'image/x-icon',
	'.woff2': 'font/woff2',
	'.mp3': 'audio/mpeg',
	'.wasm': 'application/wasm',
}

/** The MIME type for a file of a page, by its ending. `undefined` for endings that aren't in the list. */
export const webTypeOf = (path: string): string | undefined => TYPES[extname(path).toLowerCase()]
