/** Keeps the last file input alive. The browser may discard an unreferenced one before the user has chosen. */
let field: HTMLInputElement | undefined

function pick(accept: string, multiple: boolean): Promise<File[]> {
	const input = document.createElement('input')
	field = input
	field.type = 'file'
	field.accept = accept
	field.multiple = multiple
	return new Promise((resolve) => {
		input.addEventListener('change', () => resolve([...(input.files ?? [])]))
		input.addEventListener('cancel', () => resolve([]))
		input.click()
	})
}

/** The file that the user chooses in the system's dialog, or `undefined` if the user closes the dialog. */
export const pickFile = async (accept: string): Promise<File | undefined> => (await pick(accept, false))[0]

export const pickFiles = (accept: string): Promise<File[]> => pick(accept, true)
