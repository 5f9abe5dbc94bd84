/** People part tags by the comma of either language. */
export const splitTags = (text: string): string[] =>
	text
		.split(/[,，]/)
		.map((tag) => tag.trim())
		.filter(Boolean)
