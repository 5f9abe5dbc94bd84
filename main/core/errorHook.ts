type ErrorHook = (error: unknown, area: string) => void

let hook: ErrorHook = (error, area) => console.error(`[${area}]`, error)

/** Sets what happens with errors that can't be shown to the user. Called once at the start. */
export const setErrorHook = (next: ErrorHook): void => {
	hook = next
}

export const reportToErrorHook: ErrorHook = (error, area) => hook(error, area)
