interface Extras {
	enabled?: boolean
}

/** Something that is made of what the main process answers, and kept under a name like that of a procedure. */
export function queryEntry<Params, Answer>(name: string, fetch: (params: Params) => Promise<Answer>) {
	const queryKey = (params: Params) => [...name.split('.'), params]
	return {
		queryKey,
		queryOptions: (params: Params, extras?: Extras) => ({
			queryKey: queryKey(params),
			queryFn: () => fetch(params),
			// Changes are laid on the page's copy, also while it has not been on screen for long.
			gcTime: Number.POSITIVE_INFINITY,
			...extras,
		}),
	}
}
