import { notifyManager, QueryCache, QueryClient } from '@tanstack/react-query'

// The library's default scheduler is a timer, and browsers slow down the timers of windows behind others.
notifyManager.setScheduler(queueMicrotask)

const defaults = {
	retry: false,
	// Most queries ask the main process, which answers without a network too.
	networkMode: 'always',
} as const

/** The answers that this window has cached, most of them from the main process. */
export const mainQueryClient = new QueryClient({
	queryCache: new QueryCache({
		onError: (error, { queryKey }) =>
			console.error(`[${queryKey.filter((name) => typeof name === 'string').join('.')}]`, error),
	}),
	defaultOptions: {
		queries: { ...defaults, refetchOnWindowFocus: false, staleTime: 60_000 },
		mutations: defaults,
	},
})
