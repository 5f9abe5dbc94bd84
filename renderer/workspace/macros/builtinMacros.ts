/*
 * Defines the built-in macros as plain data, assembled once when the module loads. `node` and
 * `edge` turn short tuples into full entries, taking colour and icon from the node registry, and
 * `dataSaying` puts a written text into the fields that suit the node's type. The last step
 * replaces each template's `ageDays` with a `createdAt` and marks it as built in. Edges refer to
 * nodes by `tempId`, so both have to be changed together.
 */
import type { MacroTemplate } from '../../canvas/macros/macroTemplate'
import { getNodeDef } from '../../canvas/registry/nodeRegistry'

/**
 * Derived from `MacroTemplate`, so a change to its nodes shows up here as a type error instead of
 * drifting apart.
 */
type MacroNode = MacroTemplate['nodes'][number]
/**
 * Both ends must be the `tempId` of a node in the same template; the thumbnail, for one, skips an
 * edge whose end it can't find.
 */
type MacroEdge = MacroTemplate['edges'][number]

/**
 * 24 × 60 × 60 × 1000. An `ageDays` of 5 puts `createdAt` 432,000,000 ms before the moment this
 * module is loaded. The dates therefore move along with each start, but the order among the
 * templates stays the same.
 */
const DAY_MS = 86_400_000

/** The data of a node with this text as its prompt or screenplay. */
export function dataSaying(type: string, label: string, written: string | undefined): MacroNode['data'] {
	// Only a missing text counts as none. The empty object adds nothing when it is spread, so a
	// node such as “Final cut” keeps just the data that it was given.
	if (written === undefined) return {}
	// A script has its text in `rawText` alone and gets no `prompt`, hence the early return.
	if (type === 'script') return { rawText: written }
	// A prompt node also gets its text as Markdown under its label: “Weigh ideas” gives “### Weigh
	// ideas”, a line break and then the text. For other types this is `false`, and spreading
	// `false` adds no fields.
	const text = type === 'prompt' && { text: `### ${label}\n${written}`, mode: 'display' }
	// An image node thus ends up with `prompt` alone, a prompt node with `prompt`, `text` and
	// `mode`.
	return { prompt: written, ...text }
}

/**
 * Takes place and size as one tuple and the texts as another, to keep the templates short.
 * Positions are relative to the template: `[780, 0, 180, 320]` covers x from 780 to 960, so the
 * film at x 1110 starts 150 further right. When a node is moved or resized, its neighbours have to
 * be checked by hand, as nothing here computes the layout. `data` holds settings such as the ratio
 * or the voice.
 */
const node = (
	tempId: string,
	type: string,
	[relX, relY, width, height]: [x: number, y: number, width: number, height: number],
	[label, description, written]: [label: string, description: string, written?: string],
	data: MacroNode['data'] = {},
): MacroNode => {
	// The `!` only satisfies the type checker. A type that the registry doesn't know would make
	// this destructuring throw while the module loads, and then none of the templates would be
	// available. The registry therefore has to be able to answer by that time.
	const { color, icon } = getNodeDef(type)!
	// In `data` the fields from `dataSaying` are spread last, so the written text wins over a
	// `prompt`, `text` or `rawText` given in the settings. The label is used twice: as the node's
	// own label and, for a prompt node, as the heading of its text.
	return {
		tempId,
		type,
		label,
		description,
		relX,
		relY,
		width,
		height,
		color,
		icon,
		data: { ...data, ...dataSaying(type, label, written) },
	}
}

/** `label` says how the target uses the source's result, such as "First frame". Other edges only show the order. */
const edge = (sourceTempId: string, targetTempId: string, label = ''): MacroEdge => {
	// The label decides the look as well. “First frame” from keyframe to film makes a pink,
	// animated edge; the one from screenplay to keyframe has no label and is grey and still.
	// `animated` is set to `false` explicitly, since the thumbnail draws a solid line only for
	// that value and dashes when it is absent.
	const look = label ? { color: '#ec4899', animated: true } : { color: '#64748b', animated: false }
	return { sourceTempId, targetTempId, label, ...look, style: 'curved' }
}

// Selecting a node can change its size, see `shapeNode`. These nodes already have the size that they would get, so that
// none grows over another.
const TEMPLATES: (Omit<MacroTemplate, 'builtIn' | 'createdAt'> & { ageDays: number })[] = [
	{
		id: 'macro-short-video',
		name: 'AI Short Video Generation Full Pipeline Macro (Video Pipeline)',
		category: 'AI Short Video',
		author: 'DI Duvedi Official',
		tags: ['short video', 'screenplay', 'keyframe', 'narration'],
		description:
			'A small story at sea: screenplay, keyframe, film, narration and final cut, to be made from left to right.',
		ageDays: 5,
		nodes: [
			node(
				'm1-script',
				'script',
				[0, 0, 640, 510],
				[
					'Screenplay',
					'Two scenes at sea',
					`EXT. HARBOUR - DAWN
Fog lies on the water. A red rowing boat knocks against the pier.
MEI, 70, in a yellow raincoat, steps aboard with a lantern.

MEI
Once more, then.

EXT. OPEN SEA - SUNRISE
Mei rows. The fog turns gold and begins to lift.
Far ahead, a lighthouse answers her lantern with a single flash.`,
				],
			),
			node(
				'm1-image',
				'image',
				[780, 0, 180, 320],
				[
					'Keyframe',
					'First frame, 9:16',
					'Film still: an old woman in a yellow raincoat steps into a small red rowing boat at dawn, a lit brass lantern in her hand. Dense fog over a still harbour, a wet wooden pier in the foreground, pale blue-grey light. The lantern is the only warm colour. 35 mm, natural grain.',
				],
				{ aspectRatio: '9:16' },
			),
			node(
				'm1-audio',
				'audio',
				[730, 380, 280, 130],
				[
					'Narration',
					'A warm male voice',
					'Every morning she rowed out to wake the lighthouse. Nobody had told her that it was waiting for her.',
				],
				{ voice: 'male-warm', speed: '1.0x' },
			),
			node(
				'm1-video',
				'video',
				[1110, 0, 180, 320],
				[
					'Film',
					'8 seconds, 9:16',
					'The old woman in the yellow raincoat sits down in the red rowing boat, sets her lantern at the bow and rows away from the camera into the fog. The sun rises behind it and turns it gold. The camera floats low above the water and follows slowly. Sound of oars and small waves; nobody speaks.',
				],
				{ aspectRatio: '9:16', durationSec: 8 },
			),
			node('m1-composite', 'video_composite', [1440, 115, 320, 280], ['Final cut', 'Film and voice in one'], {
				ratio: '9:16',
			}),
		],
		edges: [
			edge('m1-script', 'm1-image'),
			edge('m1-script', 'm1-audio'),
			edge('m1-image', 'm1-video', 'First frame'),
			edge('m1-video', 'm1-composite', 'Picture'),
			edge('m1-audio', 'm1-composite', 'Voice'),
		],
	},
	{
		id: 'macro-cyberpunk-worldbuilding',
		name: 'Cyberpunk Concept Art Design Macro (Worldbuilding)',
		category: 'Storytelling',
		author: 'Concept Master',
		tags: ['concept design', 'cyberpunk', 'character', 'environment'],
		description:
			'A city at night and the hacker who lives above it. The first picture that you put into the library goes into both.',
		ageDays: 3,
		nodes: [
			node(
				'm2-skyline',
				'image',
				[450, 0, 320, 180],
				[
					'Skyline',
					'The city, 16:9',
					'Establishing concept art of a vast cyberpunk city, seen from a rooftop at blue hour, just after rain. Stacked towers vanish into low cloud, tied together by footbridges and elevated trains; night markets glow far below. Teal haze, magenta and amber signs mirrored in wet concrete. In the middle one tower stands completely dark.',
				],
				{ aspectRatio: '16:9', chosenRatio: '16:9' },
			),
			node(
				'm2-character',
				'image',
				[505, 240, 210, 280],
				[
					'Hacker',
					'The lead, 3:4',
					'Character concept of a young hacker on a rooftop above a neon city at night. Cropped black hair, tired and curious eyes, a patched rain jacket with glowing fibre woven into its seams, a handmade keyboard strapped to her forearm. Waist up, three-quarter view, magenta rim light, teal fill, the city out of focus behind her. Careful detail in fabric and wear.',
				],
				{ aspectRatio: '3:4', chosenRatio: '3:4' },
			),
			node('m2-assets', 'asset_library', [0, 150, 280, 220], ['Look', 'Your own references'], {
				fileIds: [],
				kinds: [],
			}),
		],
		edges: [edge('m2-assets', 'm2-skyline', 'Reference'), edge('m2-assets', 'm2-character', 'Reference')],
	},
	{
		id: 'macro-audiobook-engine',
		name: 'Multi-Voice Audiobook Narration Macro (Multi-Voice Podcast)',
		category: 'Audio & Voice',
		author: 'Vudov Evedi Rud.',
		tags: ['audiobook', 'two voices', 'music', 'podcast'],
		description: 'One scene on a night train, with a voice for him, a voice for her, and the music for it.',
		ageDays: 2,
		nodes: [
			node(
				'm3-script',
				'script',
				[0, 45, 640, 510],
				[
					'Scene',
					'On the night train',
					`INT. NIGHT TRAIN - LATE EVENING
The last train north is almost empty. LIN sits by the window, an unopened letter on her knees. The CONDUCTOR stops beside her.

CONDUCTOR
Better read it before the border. After that they turn off the lights.

LIN
I know what it says. I only want to be far away when it comes true.`,
				],
			),
			node(
				'm3-male',
				'audio',
				[760, 0, 280, 130],
				[
					'Narrator and conductor',
					'A warm male voice',
					'The last train north was almost empty. Lin sat by the window, an unopened letter on her knees. “Better read it before the border,” said the conductor. “After that they turn off the lights.”',
				],
				{ voice: 'male-warm', speed: '1.0x' },
			),
			node(
				'm3-female',
				'audio',
				[760, 180, 280, 130],
				['Lin', 'A soft female voice', 'I know what it says. I only want to be far away when it comes true.'],
				{ voice: 'female-soft', speed: '1.0x' },
			),
			node(
				'm3-bgm',
				'gen_music',
				[760, 360, 320, 240],
				[
					'Music',
					'Quiet suspense',
					'Quiet, suspenseful underscore for a scene on a night train: felt piano, low strings, a soft pulse like wheels on rails. Slow and sparse, with room for a speaking voice. Instrumental, no drums.',
				],
				{ durationSec: 30 },
			),
		],
		edges: [edge('m3-script', 'm3-male'), edge('m3-script', 'm3-female'), edge('m3-script', 'm3-bgm')],
	},
	{
		id: 'macro-agent-workflow',
		name: 'Intelligent Agent Decision & RAG Reasoning Macro (Agent Pipeline)',
		category: 'Agent Workflows',
		author: 'Gemini Agent Studio',
		tags: ['brief', 'ideas', 'research', 'shot list'],
		description: 'Four texts that think a film through: check the brief, weigh ideas, know the craft, list the shots.',
		ageDays: 1,
		nodes: [
			node(
				'm4-input',
				'prompt',
				[0, 0, 320, 200],
				[
					'Check the brief',
					'What is missing, what could hurt',
					'Check this brief before anybody spends money on it: a 30-second film for the night bus that takes hospital staff home. Name what is missing and what could hurt or mislead people. End with the brief rewritten in three sentences.',
				],
			),
			node(
				'm4-ai',
				'prompt',
				[420, 0, 320, 200],
				[
					'Weigh ideas',
					'Three directions, one choice',
					'Find three different ideas for a 30-second film about the night bus that takes hospital staff home. Weigh each by feeling, cost and risk. Then choose one and give your reasons in two sentences.',
				],
			),
			node(
				'm4-rag',
				'prompt',
				[840, 0, 320, 200],
				[
					'Know the craft',
					'Notes for the crew',
					'What must a crew know before it films inside a moving bus at night? Cover light, reflections, sound, permits and safety with two short points each. Say where you are not sure.',
				],
			),
			node(
				'm4-output',
				'prompt',
				[1260, 0, 320, 200],
				[
					'Write it down',
					'Six shots as JSON',
					'Write six shots for a 30-second film: a nurse falls asleep on the last bus, and the driver waits at her stop until she wakes. Answer with a JSON list only; each shot has “number”, “seconds”, “picture” and “sound”.',
				],
			),
		],
		edges: [edge('m4-input', 'm4-ai'), edge('m4-ai', 'm4-rag'), edge('m4-rag', 'm4-output')],
	},
]

/** The templates that ship with the app. */
export const BUILTIN_MACROS: readonly MacroTemplate[] = TEMPLATES.map(({ ageDays, ...template }) => ({
	...template,
	builtIn: true,
	createdAt: Date.now() - ageDays * DAY_MS,
}))
