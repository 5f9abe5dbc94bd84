type ErrorHook = (error: unknown, area: string) => void

let hook: ErrorHook = (error, area) => console.error(`[${area}]`, error)

/** Start-up says here where failures go that nobody can be shown. */
export const setErrorHook = (next: ErrorHook): void => {
	hook = next
}

export const reportToErrorHook: ErrorHook = (error, area) => hook(error, area)
