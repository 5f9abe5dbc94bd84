import type { PageBridge } from '../core/pageBridge'

interface Call {
	args: [path: string[], values: unknown[]]
}

/**
 * Stands in for the main process. A job has made progress each time a page asks for it. All other requests stay
 * unanswered.
 */
export function standInBridge(): PageBridge {
	let progress = 0
	const nothing = () => {}
	const invoke = async (_channel: string, call: unknown): Promise<unknown> => {
		const { args } = call as Call
		if (args[0].join('.') !== 'jobs.get') return await new Promise(nothing)
		progress = (progress + 1) % 100
		return { id: args[1][0], status: 'active', progress }
	}
	return {
		channels: {
			invoke,
			on: nothing,
			off: nothing,
			addListener: nothing,
			removeListener: nothing,
			send: nothing,
			sendSync: nothing,
		},
		fileUtils: { getPathForFile: async () => '', readableUrl: (url) => url },
	}
}
