/** The shortest length on offer that isn't below `seconds`. `undefined` if all are. Sites only make certain lengths. */
export const nextLength = (seconds: number, offered: readonly number[]): number | undefined =>
	offered.find((length) => length >= seconds)
