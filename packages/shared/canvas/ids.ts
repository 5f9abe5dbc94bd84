const base36 = (length: number): string =>
	Array.from({ length }, () => Math.floor(Math.random() * 36).toString(36)).join('')

/** A random UUID. Pages outside a secure context have no `randomUUID`, so they get the time and random characters. */
export const randomId = (): string =>
	globalThis.crypto?.randomUUID ? globalThis.crypto.randomUUID() : `${Date.now().toString(36)}-${base36(8)}`

export const newNodeId = (): string => `node-${randomId()}`
export const newEdgeId = (): string => `edge-${randomId()}`
export const newLayerId = (): string => `layer-${randomId()}`

/** An id with the current time in it, such as `group-1712345678901-x7k2`. */
export const newTimedId = (prefix: 'node' | 'edge' | 'group' | 'frame'): string =>
	`${prefix}-${Date.now()}-${base36(4)}`
