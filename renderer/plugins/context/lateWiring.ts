interface BufferedCall {
	name: string
	args: unknown[]
}

type Subsystem = Record<string, unknown>

const isBufferable = (name: string): boolean => /^(?:register|add|set|subscribe|on[A-Z])/.test(name)

/**
 * Stands in for a part of the app that only the canvas window has, until that window hands it over: what plugins register
 * meanwhile is registered then. `members` are there already.
 */
export function lateWired(subsystem: string, members: Subsystem = {}) {
	let buffer: BufferedCall[] = []
	let hasWarned = false
	let handedOver: object | undefined
	const read = (_target: object, name: string | symbol): unknown => {
		// With a `then` whoever awaits the subsystem would wait for ever.
		if (typeof name !== 'string' || name === 'then') return undefined
		// Some plugins keep what they were given first.
		if (handedOver) return (handedOver as Subsystem)[name]
		if (Object.hasOwn(members, name)) return members[name]
		if (isBufferable(name)) return (...args: unknown[]) => void buffer.push({ name, args })
		if (!hasWarned) {
			console.warn(
				`[plugin-host] "${subsystem}.${name}" called before "${subsystem}" was wired; no-op. Plugin will work in the window that owns this subsystem (CanvasStudio for canvas/node/workflow/template).`,
			)
		}
		hasWarned = true
		return () => undefined
	}
	return {
		standIn: new Proxy({}, { get: read }),
		replay(wired: object): void {
			handedOver = wired
			const calls = buffer
			buffer = []
			for (const { name, args } of calls) {
				const member = (wired as Subsystem)[name]
				if (typeof member !== 'function') continue
				try {
					member.apply(wired, args)
				} catch (error) {
					console.error(
						`[plugin-host] replaying buffered "${subsystem}.${name}" threw:`,
						error instanceof Error ? error.message : error,
					)
				}
			}
		},
	}
}
