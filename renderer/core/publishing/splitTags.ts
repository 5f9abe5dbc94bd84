/** Splits at English and Chinese commas. */
export const splitTags = (text: string): string[] =>
	text
		.split(/[,，]/)
		.map((tag) => tag.trim())
		.filter(Boolean)
