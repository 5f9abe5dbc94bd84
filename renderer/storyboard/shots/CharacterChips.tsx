import { Badge } from '../../ui'

/** By name. */
export type CharacterColors = ReadonlyMap<string, string>

/** Who is in it, each in the colour that the character has everywhere. */
export const CharacterChips = ({ names, colors }: { names: readonly string[]; colors: CharacterColors }) =>
	[...new Set(names)].map((name) => (
		<Badge key={name}>
			<span aria-hidden className="size-1.5 rounded-full" style={{ background: colors.get(name) }} />
			{name}
		</Badge>
	))
