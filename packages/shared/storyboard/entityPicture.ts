interface Pictured {
	cover?: string | null
	/** Its pictures by slot, oldest first, and the one of them that each slot shows. */
	slots?: Readonly<Record<string, readonly string[]>>
	slotCovers?: Readonly<Record<string, string>>
}

/** By which a character, a place or a thing is known in the pictures of shots. */
export const pictureOf = ({ cover, slots, slotCovers }: Pictured): string | undefined =>
	cover ?? Object.values(slotCovers ?? {})[0] ?? Object.values(slots ?? {}).flat()[0]
