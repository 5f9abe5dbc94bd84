/*
 * Turns the options of a picture or video model into one line of text for an agent. The first
 * capability that the model has picks the offer, and the parts that apply to it are joined with
 * semicolons.
 */
import { type Offer, offerOf, picturesIn } from '#ai'
import { canMake, type ProviderModel } from '#shared'

/** What a picture or video model can be asked for, such as "ratio 16:9 9:16; 4-10 s"; `undefined` for others. */
export function offerInWords(type: string, model: ProviderModel): string | undefined {
	const capability = (['Image', 'Video'] as const).find((capability) => canMake(model, capability))
	return capability && words(offerOf(type, model.modelId, capability))
}

function words(offer: Offer): string {
	const { takes, ratios, framedRatios, resolutions, seconds, sound, counts, references } = offer
	// Seconds become a range only if there are more than two without gaps, in ascending order: 4 5
	// 6 7 gives 7 - 4 = 3 = 4 - 1 and so "4-7", while 5 10 stays "5 10".
	const isRange = seconds.length > 2 && seconds.at(-1)! - seconds[0]! === seconds.length - 1
	const isFilm = seconds.length > 0
	const given = [
		takes.includes('frame') && 'first frame',
		takes.includes('frames') && 'first and last frame',
		takes.includes('references') && `up to ${picturesIn(offer)} reference images`,
		references.videos > 0 && `${references.videos} reference videos`,
		references.audios > 0 && `${references.audios} reference audios`,
	]
	// Parts that don't apply leave `false` in this list, and a model that takes words leaves
	// `true`, so the filter below has to test for strings and not for truthy values.
	return [
		ratios.length > 0 && `ratio ${ratios.join(' ')}`,
		isFilm && ratios.length > 0 && framedRatios.length === 0 && 'with a first frame its ratio',
		resolutions.length > 0 && `resolution ${resolutions.join(' ')}`,
		isFilm && `${isRange ? `${seconds[0]}-${seconds.at(-1)}` : seconds.join(' ')} s`,
		sound.length > 1 && 'audio on or off',
		counts.length > 1 && `up to ${counts.at(-1)} images`,
		takes.includes('words') || 'not from words alone',
		given.filter(Boolean).length > 0 && `takes ${given.filter(Boolean).join(', ')}`,
	]
		.filter((part) => typeof part === 'string')
		.join('; ')
}
