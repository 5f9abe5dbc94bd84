/** Kept until the next one: a picker whose field is forgotten may never answer. */
let field: HTMLInputElement | undefined

/** The file that someone chooses in the system's dialog; nothing when they close it. */
export function pickFile(accept: string): Promise<File | undefined> {
	const input = document.createElement('input')
	field = input
	field.type = 'file'
	field.accept = accept
	return new Promise((resolve) => {
		input.addEventListener('change', () => resolve(input.files?.[0]))
		input.addEventListener('cancel', () => resolve(undefined))
		input.click()
	})
}
