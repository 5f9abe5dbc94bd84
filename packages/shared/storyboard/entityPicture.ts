interface Pictured {
	cover?: string | null
	/** The pictures of each slot, oldest first. `slotCovers` has the chosen one, if there is one. */
	slots?: Readonly<Record<string, readonly string[]>>
	slotCovers?: Readonly<Record<string, string>>
}

/** The picture that shows what a character, place or thing looks like. Pictures of shots use it as a reference. */
export const pictureOf = ({ cover, slots, slotCovers }: Pictured): string | undefined =>
	cover ?? Object.values(slotCovers ?? {})[0] ?? Object.values(slots ?? {}).flat()[0]
