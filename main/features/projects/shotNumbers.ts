import {
	highestNumber,
	numberShots,
	type ParsedShot,
	type ScriptRecord,
	type StoryboardProject,
	sceneId,
} from '#shared'

type Numbers = StoryboardProject['shotNumbers']

/** Notes the highest number of these shots, so that no new shot gets a number that was used before. */
export const withNumbers = (numbers: Numbers, scene: string, shots: ParsedShot[]): Numbers => ({
	...numbers,
	[scene]: highestNumber(numberShots(shots), numbers[scene]),
})

export const withNumbersOf = (numbers: Numbers, { result }: ScriptRecord): Numbers =>
	result.scenes.reduce((known, { index, shots }) => withNumbers(known, sceneId(index), shots), numbers)

/** Finds the highest shot number of each scene in the scripts, the edits, and the keys of pictures and films. */
export function numbersInUse(
	{ shots, storyboardFrames, storyboardVariants }: StoryboardProject,
	scripts: ScriptRecord[],
): Numbers {
	const ofScripts = scripts.reduce(withNumbersOf, {})
	const ofEdits = Object.entries(shots).reduce((known, [scene, list]) => withNumbers(known, scene, list), ofScripts)
	const numbers = { ...ofEdits }
	for (const key of [storyboardFrames, storyboardVariants].flatMap(Object.keys)) {
		const [, scene = '', number] = /^EP\d+-(.+)-(\d+):/.exec(key) ?? []
		if (scene) numbers[scene] = Math.max(Number(number), numbers[scene] ?? 0)
	}
	return numbers
}
