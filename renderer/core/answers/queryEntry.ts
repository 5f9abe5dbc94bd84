interface Extras {
	enabled?: boolean
}

/** A cached query for something that is made from answers of the main process. `name` looks like a procedure's path. */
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
