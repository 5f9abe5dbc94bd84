import type { ParsedScene, ScriptRecord } from '#shared'

/** One of the texts that a script consists of. The first one began the script, and the others were appended to it. */
export interface ScriptText {
	rawText: string
	scenes: ParsedScene[]
}

/** The text of a scene. Scripts of earlier releases don't store it, only the heading and the beats. */
export const textOfScene = ({ text, heading, beats }: ParsedScene): string =>
	text ?? [heading, ...beats.map((beat) => beat.text)].join('\n')

export const GAP = '\n\n'

/** Divides a script into the texts that it consists of. `older` are the scripts before it, newest first. */
export function textsOf({ rawText, joints, result }: ScriptRecord, older: readonly ScriptRecord[]): ScriptText[] {
	const { scenes } = result
	if (joints) {
		const starts = [0, ...joints]
		return starts.map((start, part) => ({
			rawText: rawText.slice(start, starts[part + 1] && starts[part + 1]! - GAP.length),
			scenes: scenes.filter((scene) => (scene.part ?? 0) === part),
		}))
	}
	// Scripts of earlier releases have no `joints`. But the script to which a text was appended is still stored, so the
	// appended text begins where that one ends.
	const at = older.findIndex(
		(first) => rawText.startsWith(first.rawText + GAP) && first.result.scenes.length < scenes.length,
	)
	if (at < 0) return [{ rawText, scenes }]
	const first = older[at]!
	const count = first.result.scenes.length
	const texts = textsOf({ ...first, result: { ...first.result, scenes: scenes.slice(0, count) } }, older.slice(at + 1))
	return [...texts, { rawText: rawText.slice(first.rawText.length + GAP.length), scenes: scenes.slice(count) }]
}

export function joinTexts(texts: readonly ScriptText[]): Pick<ScriptRecord, 'rawText' | 'joints'> & {
	scenes: ParsedScene[]
} {
	const joints: number[] = []
	let rawText = texts[0]?.rawText ?? ''
	for (const text of texts.slice(1)) {
		rawText += GAP
		joints.push(rawText.length)
		rawText += text.rawText
	}
	const scenes = texts.flatMap(({ scenes }, part) =>
		scenes.map((scene) => ((scene.part ?? 0) === part ? scene : { ...scene, part })),
	)
	return { rawText, joints, scenes }
}
