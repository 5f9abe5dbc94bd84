import { QueryClient } from '@tanstack/react-query'

const defaults = {
	retry: false,
	// Everything is asked of the main process, which answers without a network too.
	networkMode: 'always',
} as const

/** What the main window has read from the main process. Other windows have none. */
export const mainQueryClient = new QueryClient({
	defaultOptions: {
		queries: { ...defaults, refetchOnWindowFocus: false, staleTime: 60_000 },
		mutations: defaults,
	},
})
