import { CAMERA_MOVEMENTS, type FilmTerm, type ParsedShot, SHOT_SIZES } from '#shared'
import { type TextKey, useLocale } from '../core/locale'

/** The names of shot sizes and camera movements in the current language. Those of plugins are shown as they are. */
export function useFilmTerms() {
	const { t } = useLocale()
	const wordOf = (id: string): string => t(`filmTerm.${id}` as TextKey) || id
	const choicesOf = (terms: readonly FilmTerm[]) => terms.map(({ id }) => ({ value: id, label: wordOf(id) }))
	return {
		wordOf,
		sizes: choicesOf(SHOT_SIZES),
		movements: choicesOf(CAMERA_MOVEMENTS),
		cameraOf: ({ shotType, lens, movement }: ParsedShot): string[] =>
			[wordOf(shotType), lens, wordOf(movement)].filter((word) => typeof word === 'string' && word !== '') as string[],
	}
}
