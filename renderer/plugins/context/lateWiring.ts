import { tellPluginFault } from '../../contributions/pluginFaults'

interface BufferedCall {
	name: string
	args: unknown[]
	/** What it has answered once it was made. */
	answer?: unknown
}

type Subsystem = Record<string, unknown>

interface Known {
	/** What is there already. */
	members?: Subsystem
	/** Members that have members themselves, such as `canvas.selection`. */
	parts?: string[]
}

interface LateWired {
	standIn: object
	replay(wired: object): void
}

const isBufferable = (name: string): boolean => /^(?:register|add|set|subscribe|on[A-Z]|on$)/.test(name)
/** Who listens is given a way to stop, also before anything can be heard. */
const isListening = (name: string): boolean => /^(?:subscribe|on)/.test(name)

/**
 * Stands in for a part of the app that only the canvas window has, until that window hands it over: what plugins register
 * meanwhile is registered then.
 */
export function lateWired(pluginId: string, subsystem: string, { members = {}, parts = [] }: Known = {}): LateWired {
	const wiredParts = new Map(parts.map((part) => [part, lateWired(pluginId, `${subsystem}.${part}`)]))
	let buffer: BufferedCall[] = []
	/** What was called in vain. */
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
		// With a `then` whoever awaits the subsystem would wait for ever.
		if (typeof name !== 'string' || name === 'then') return undefined
		// Some plugins keep what they were given first.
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
			// In windows that never get it, such calls are no fault.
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
