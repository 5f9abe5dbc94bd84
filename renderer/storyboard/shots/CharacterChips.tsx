import { peopleIn, personKey } from '#shared'
import { Badge } from '../../ui'

/** The colour of each character, by `personKey`. */
export type CharacterColors = ReadonlyMap<string, string>

/** The names of characters, each with the character's colour. */
export const CharacterChips = ({ names, colors }: { names: readonly string[]; colors: CharacterColors }) =>
	peopleIn(names).map((name) => {
		const color = colors.get(personKey(name))
		return (
			<Badge key={name} className="max-w-full">
				{color && <span aria-hidden className="size-1.5 shrink-0 rounded-full" style={{ background: color }} />}
				<span className="truncate">{name}</span>
			</Badge>
		)
	})
