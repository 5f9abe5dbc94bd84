/**
 * Builds a new record with the same names; `map` gets the value alone.
 */
export const mapValues = <In, Out>(
	record: Readonly<Record<string, In>>,
	map: (value: In) => Out,
): Record<string, Out> => Object.fromEntries(Object.entries(record).map(([name, value]) => [name, map(value)]))
