import { classifyHttpStatus, TemporaryError, VendorRefusal } from '#ai'
import type { ParsedShot } from '#shared'
import type { Choice } from '../providers/findServing'
import { askInParts, UnusableAnswerError } from './askInParts'
import type { DraftScene } from './draft'
import { generateJsonObject } from './generateJsonObject'
import { buildScenePrompt, ChangedSceneAnswer, SCRIPT_PARSE_SYSTEM_PROMPT, SceneAnswer } from './scriptSchema'

const SCENE_BATCH_SIZE = 3
const SCENE_OUTPUT_TOKENS = 8192

/** A scene to read. One that was changed comes with the shots that it has, each with its number. */
export type UnreadScene = Pick<DraftScene, 'heading' | 'lead' | 'body' | 'text'> & { shots?: ParsedShot[] }

/** A scene as a model has read it. Shots that the scene had before keep their numbers, new ones have none. */
export interface ReadScene extends Omit<SceneAnswer, 'shots'> {
	text: string
	/** The text of the scene has no heading. */
	isUntitled: boolean
	shots: ParsedShot[]
	/** The numbers of the shots that the scene had before. */
	known?: number[]
}

interface ReadOptions extends Pick<Choice, 'providerId' | 'isAgreed'> {
	model?: string
	/** Once this signal fires, the model gets no more questions. */
	signal?: AbortSignal
	/** `progress` is between 0 and 100. */
	onProgress?: (progress: number, soFar: ReadScene[]) => Promise<unknown>
	generate?: typeof generateJsonObject
}

type Outcome = { scene: ReadScene; error?: undefined } | { scene?: undefined; error: unknown }

/** Has a text model read scenes, a few at a time. Leaves out those that fail, and throws if there are only failures. */
export async function readScenes(scenes: UnreadScene[], options: ReadOptions = {}): Promise<ReadScene[]> {
	const outcomes: Outcome[] = []
	const read = () => outcomes.flatMap(({ scene }) => scene ?? [])
	let done = 0
	const readAt = async (place: number) => {
		outcomes[place] = await readScene(scenes[place]!, options)
		done++
		// The caller keeps each scene at once, because it is paid for and the app may end while the next one is read.
		await options.onProgress?.(Math.round((done / scenes.length) * 100), read())
	}
	while (outcomes.length < scenes.length) {
		options.signal?.throwIfAborted()
		const places = [...scenes.keys()].slice(outcomes.length, outcomes.length + SCENE_BATCH_SIZE)
		await Promise.all(places.map(readAt))
		// Something like a wrong key would make the remaining scenes fail too.
		if (outcomes.every(({ error }) => error && !(error instanceof UnusableAnswerError))) throw outcomes[0]!.error
	}
	if (outcomes.length > 0 && read().length === 0) throw outcomes[0]!.error
	return read()
}

async function readScene(scene: UnreadScene, options: ReadOptions): Promise<Outcome> {
	const { providerId, model, isAgreed, signal, generate = generateJsonObject } = options
	const { text, heading, body, shots = [] } = scene
	const ask = (part: string) => {
		signal?.throwIfAborted()
		return generate({
			prompt: buildScenePrompt({ ...scene, body: part }),
			system: SCRIPT_PARSE_SYSTEM_PROMPT,
			temperature: 0,
			maxOutputTokens: SCENE_OUTPUT_TOKENS,
			// Reasoning would count towards `maxOutputTokens`.
			reasoning: 'off',
			schema: shots.length > 0 ? ChangedSceneAnswer : SceneAnswer,
			providerId,
			model,
			isAgreed,
		})
	}
	try {
		const answers = await askInParts(body, (part) =>
			ask(part).catch((error) => (isPassing(error) ? ask(part) : Promise.reject(error))),
		)
		const known = shots.map(({ number }) => number!)
		const read = { ...joinAnswers(answers, shots), text, isUntitled: heading === null }
		return { scene: known.length > 0 ? { ...read, known } : read }
	} catch (error) {
		return { error }
	}
}

/** Whether the vendor or the connection had a problem that a second try may not have. */
const isPassing = (error: unknown): boolean =>
	error instanceof TemporaryError ||
	(error instanceof VendorRefusal && !error.kind && classifyHttpStatus(error.status ?? 0) === 'transient')

/** Joins the answers for the parts of one scene. */
function joinAnswers(
	answers: (SceneAnswer | ChangedSceneAnswer)[],
	known: ParsedShot[],
): Omit<ReadScene, 'text' | 'isUntitled'> {
	const [first] = answers as [SceneAnswer]
	const shots = answers.flatMap<ParsedShot | number>((answer) => answer.shots)
	return {
		heading: first.heading,
		summary: answers.map(({ summary }) => summary).join(' '),
		characters: [...new Set(answers.flatMap(({ characters }) => characters))],
		location: answers.find(({ location }) => location)?.location ?? '',
		timeOfDay: answers.find(({ timeOfDay }) => timeOfDay !== 'UNKNOWN')?.timeOfDay ?? 'UNKNOWN',
		beats: answers.flatMap(({ beats }) => beats),
		shots: shots.flatMap((shot) =>
			typeof shot === 'number' ? (known.find(({ number }) => number === shot) ?? []) : shot,
		),
	}
}
