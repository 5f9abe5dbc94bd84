interface Extras {
	enabled?: boolean
}

/**
 * A cached query whose answer comes from `fetch`. `name` is written like a procedure's path, so that `askAgain` can
 * outdate a whole group, such as `project`.
 */
export function queryEntry<Params, Answer>(name: string, fetch: (params: Params) => Promise<Answer>) {
	const queryKey = (params: Params) => [...name.split('.'), params]
	return {
		queryKey,
		queryOptions: (params: Params, extras?: Extras) => ({
			queryKey: queryKey(params),
			queryFn: () => fetch(params),
			// Never dropped from the cache, because the page changes the cached copy even long after it was on screen.
			gcTime: Number.POSITIVE_INFINITY,
			...extras,
		}),
	}
}
