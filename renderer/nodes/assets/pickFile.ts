/** Kept until the next one: a picker whose field is forgotten may never answer. */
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

/** The file that someone chooses in the system's dialog; nothing when they close it. */
export const pickFile = async (accept: string): Promise<File | undefined> => (await pick(accept, false))[0]

export const pickFiles = (accept: string): Promise<File[]> => pick(accept, true)
