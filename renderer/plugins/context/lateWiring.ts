import { tellPluginFault } from '../../contributions/pluginFaults'

interface BufferedCall {
	name: string
	args: unknown[]
	/** What the call returned when it was finally made. */
	answer?: unknown
}

type Subsystem = Record<string, unknown>

interface Known {
	/** Members that work even before `replay` is called. */
	members?: Subsystem
	/** Members that have members themselves, such as `canvas.selection`. */
	parts?: string[]
}

interface LateWired {
	standIn: object
	replay(wired: object): void
}

const isBufferable = (name: string): boolean => /^(?:register|add|set|subscribe|on[A-Z]|on$)/.test(name)
/** Whether the function adds a listener. A buffered call of it returns a function that removes the listener again. */
const isListening = (name: string): boolean => /^(?:subscribe|on)/.test(name)

/**
 * Stands in for a part of the app that only the canvas window has. Until `replay` hands over the real part, calls that
 * register, add or set something are buffered. `replay` then makes them.
 */
export function lateWired(pluginId: string, subsystem: string, { members = {}, parts = [] }: Known = {}): LateWired {
	const wiredParts = new Map(parts.map((part) => [part, lateWired(pluginId, `${subsystem}.${part}`)]))
	let buffer: BufferedCall[] = []
	/** The functions whose calls had no effect, because they came before `replay`. */
	const lost = new Set<string>()
	let handedOver: object | undefined
	const keep =
		(name: string) =>
		(...args: unknown[]) => {
			const call: BufferedCall = { name, args }
			buffer.push(call)
			if (!isListening(name)) return undefined
			return () => {
				buffer = buffer.filter((other) => other !== call)
				if (typeof call.answer === 'function') call.answer()
			}
		}
	const read = (_target: object, name: string | symbol): unknown => {
		// If the stand-in had a `then`, it would look like a promise, and `await` would never end.
		if (typeof name !== 'string' || name === 'then') return undefined
		// Some plugins keep the stand-in for good, so after `replay` it answers from the real part.
		if (handedOver) return (handedOver as Subsystem)[name]
		if (Object.hasOwn(members, name)) return members[name]
		const part = wiredParts.get(name)
		if (part) return part.standIn
		if (isBufferable(name)) return keep(name)
		return () => {
			if (lost.has(name)) return
			lost.add(name)
			console.warn(
				`[plugin:${pluginId}] "${subsystem}.${name}" called before "${subsystem}" was wired; no-op. Plugin will work in the window that owns this subsystem (CanvasStudio for canvas/node/workflow/template).`,
			)
		}
	}
	return {
		standIn: new Proxy({}, { get: read }),
		replay(wired: object): void {
			handedOver = wired
			for (const [name, part] of wiredParts) part.replay(Object((wired as Subsystem)[name]))
			// Only the canvas window gets here. In other windows, calls without effect are no fault of the plugin.
			for (const name of lost)
				tellPluginFault(pluginId, `"${subsystem}.${name}" was called before the canvas was there`)
			const calls = buffer
			buffer = []
			for (const call of calls) {
				const { name, args } = call
				const member = (wired as Subsystem)[name]
				try {
					if (typeof member !== 'function') throw new TypeError('There is no such function')
					call.answer = member.apply(wired, args)
				} catch (error) {
					tellPluginFault(pluginId, `"${subsystem}.${name}" failed`, error)
				}
			}
		},
	}
}
