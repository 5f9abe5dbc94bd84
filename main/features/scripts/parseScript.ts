import { type ParsedScene, type ParsedScript, reason } from '#shared'
import { askInParts, UnusableAnswerError } from './askInParts'
import { generateJsonObject } from './generateJsonObject'
import { buildScenePrompt, SCRIPT_PARSE_SYSTEM_PROMPT, SceneAnswer } from './scriptSchema'
import { hasEpisodes, type ScriptBlock, splitScript } from './splitScript'

const SCENE_BATCH_SIZE = 3
const SCRIPT_TITLE = 'Screenplay'
const SCENE_OUTPUT_TOKENS = 8192

interface ParseOptions {
	providerId?: string
	model?: string
	/** Nothing more is asked for once it fires. */
	signal?: AbortSignal
	onProgress?: (progress: number, soFar: ParsedScript) => Promise<unknown>
	generate?: typeof generateJsonObject
}

type Outcome = { scene: ParsedScene; error?: unknown }

/** Has a text model read a screenplay, scene by scene; fails when not one could be read. */
export async function parseScript(rawText: string, options: ParseOptions = {}): Promise<ParsedScript> {
	const all = splitScript(rawText)
	const isEpisodic = hasEpisodes(rawText)
	const titles = all.filter(({ kind, heading }) => isEpisodic && kind === 'episode' && heading !== null)
	const script = {
		title: SCRIPT_TITLE,
		...(isEpisodic && { episodes: titles.map(({ epIndex, heading }) => ({ index: epIndex, title: heading! })) }),
	}
	// A marker with nothing under it is only a title.
	const blocks = all
		.filter(({ kind, body }) => kind === 'scene' || body)
		.map((block, index) => ({ ...block, index, ...(isEpisodic ? {} : { epIndex: undefined }) }))
	if (blocks.length === 0) throw new Error(reason('nothingToParse'))

	const outcomes: Outcome[] = []
	while (outcomes.length < blocks.length) {
		options.signal?.throwIfAborted()
		const batch = blocks.slice(outcomes.length, outcomes.length + SCENE_BATCH_SIZE)
		outcomes.push(...(await Promise.all(batch.map((block) => parseScene(block, options)))))
		// Without a good key, say, the others would go the same way.
		if (outcomes.every(({ error }) => error && !(error instanceof UnusableAnswerError))) throw outcomes[0]!.error
		const scenes = outcomes.map(({ scene }) => scene)
		await options.onProgress?.(Math.round((outcomes.length / blocks.length) * 100), { ...script, scenes })
	}
	if (outcomes.every(({ error }) => error)) throw outcomes[0]!.error
	return { ...script, scenes: outcomes.map(({ scene }) => scene) }
}

type Block = Omit<ScriptBlock, 'epIndex'> & { epIndex?: number }

async function parseScene(block: Block, options: ParseOptions): Promise<Outcome> {
	const { providerId, model, signal, generate = generateJsonObject } = options
	const { index, epIndex, heading, body } = block
	const place = { index, ...(epIndex !== undefined && { epIndex }), text: [heading, body].filter(Boolean).join('\n') }
	try {
		const answers = await askInParts(body, (part) => {
			signal?.throwIfAborted()
			return generate({
				prompt: buildScenePrompt({ heading, body: part }, SCRIPT_TITLE),
				system: SCRIPT_PARSE_SYSTEM_PROMPT,
				temperature: 0,
				maxOutputTokens: SCENE_OUTPUT_TOKENS,
				// It would count as a part of the answer.
				reasoning: 'off',
				schema: SceneAnswer,
				providerId,
				model,
			})
		})
		return { scene: { ...joinAnswers(answers), ...place } }
	} catch (error) {
		return { scene: { ...failedScene(heading), ...place }, error }
	}
}

/** The parts of one scene. */
function joinAnswers(answers: SceneAnswer[]): SceneAnswer {
	const [first] = answers as [SceneAnswer]
	return {
		heading: first.heading,
		summary: answers.map(({ summary }) => summary).join(' '),
		characters: [...new Set(answers.flatMap(({ characters }) => characters))],
		location: answers.find(({ location }) => location)?.location ?? '',
		timeOfDay: answers.find(({ timeOfDay }) => timeOfDay !== 'UNKNOWN')?.timeOfDay ?? 'UNKNOWN',
		beats: answers.flatMap(({ beats }) => beats),
		shots: answers.flatMap(({ shots }) => shots),
	}
}

/** Stands where a scene could not be read; people can have its text divided again. */
const failedScene = (heading: string | null): SceneAnswer => ({
	heading: heading ?? '(parse failed)',
	summary: '(parse failed)',
	characters: [],
	location: '',
	timeOfDay: 'UNKNOWN',
	beats: [],
	shots: [],
})
