/** Sites make films of some lengths only: the next longer one holds all that was asked for. Nothing when none does. */
export const nextLength = (seconds: number, offered: readonly number[]): number | undefined =>
	offered.find((length) => length >= seconds)
