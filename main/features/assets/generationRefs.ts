/** For each reference the address from which a vendor can fetch it. Assets lie on this computer only, so none has one. */
export const signGenerationRefs = async (references: string[]): Promise<(string | undefined)[]> =>
	references.map(() => undefined)
