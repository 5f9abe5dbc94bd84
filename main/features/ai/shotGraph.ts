/*
 * Turns a model's shot list into operations that build a board, and holds the system prompt that
 * asks for such a list. `shotsToCanvasOps` first makes a node for each usable id through
 * `shotNode`, then the edges, which need the full set of nodes. Fields are read through `textOf`,
 * so a malformed shot loses details or is left out, but doesn't throw.
 */
import type { CanvasOp, OpNode } from '#shared'

/** One shot as a model lists it. Models may break the requested form, so any field may be missing or wrong. */
export interface ShotListItem {
	id?: unknown
	kind?: unknown
	heading?: unknown
	action?: unknown
	/** The ids of the shots that this one derives from. */
	refs?: unknown
}

/**
 * The kinds named here match the keys of `SHOT_NODE_STYLE`, and the field names those of
 * `ShotListItem`. Change them together.
 */
export const SHOT_LIST_SYSTEM_PROMPT = `You are a director's assistant. You break a brief down into a shot list.

Answer with strict JSON and nothing else: no markdown fences, no prose, no comments. The form:
{"title": "…", "shots": [{"id": "s1", "kind": "script", "heading": "…", "action": "…", "refs": []}]}

- List 4 to 10 shots in narrative order. Their ids are s1, s2 and so on, in that order.
- "kind" is the shot's role in production:
  - script: a beat, a line of dialogue or a scene heading that has no picture yet
  - image: a keyframe or reference still to be generated
  - video: a moving shot to be generated
  - audio: a voice-over or a line that a voice reads aloud. What can't be spoken, such as music, ambience or a sound effect, isn't listed at all
- "heading" is a short slug of at most 8 words, as in a screenplay: "EXT. ROOFTOP - DUSK".
- "action" is one or two sentences of concrete, physical description: what is in frame, what moves, how the camera behaves. Write only what a camera could record. Leave out praise such as cinematic, epic, stunning or 8K.
- Of an audio shot, "action" is read aloud as it stands: give the very words to be spoken and nothing else, in the language of the brief. Don't name the speaker or say how it sounds.
- "refs" lists the ids of earlier shots that this one derives from. A video that animates a keyframe refers to that image; a keyframe that realises a beat refers to that script. The opening shot has an empty list. Never refer to a later id.`

type ShotNodeStyle = Required<Pick<OpNode, 'type' | 'color' | 'icon'>> & Pick<OpNode, 'width' | 'height'>

/**
 * A constant of its own, because `shotNode` compares against it to tell text nodes from the rest.
 */
const SCRIPT_STYLE: ShotNodeStyle = { type: 'prompt', color: '#a78bfa', icon: 'FileText', width: 280, height: 180 }

/**
 * `Partial` makes a lookup possibly undefined, as the kind comes from a model and may be one that
 * isn't listed.
 */
const SHOT_NODE_STYLE: Partial<Record<string, ShotNodeStyle>> = {
	script: SCRIPT_STYLE,
	image: { type: 'image', color: '#38bdf8', icon: 'Image' },
	video: { type: 'video', color: '#fb7185', icon: 'Video' },
	audio: { type: 'audio', color: '#34d399', icon: 'Music' },
}

/**
 * The columns are wide enough for landscape films. The node of a film is upright at first, and takes the film's shape
 * once that is made.
 */
const SHOT_GRID = { columns: 4, left: 120, top: 120, columnWidth: 400, rowHeight: 220 }

/**
 * Numbers count as text, so the id `5` and the ref `"5"` meet. Anything else becomes an empty
 * string, which callers treat as missing.
 */
const textOf = (value: unknown): string =>
	typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''

/** Nodes for the shots, laid out in rows, and edges from shots to those that derive from them. */
export function shotsToCanvasOps(shots: ShotListItem[]): CanvasOp[] {
	const nodes = new Map<string, CanvasOp>()
	shots.forEach((shot, position) => {
		const id = textOf(shot.id)
		// The first shot with an id wins. A shot without one is dropped, because no edge could
		// name it.
		if (id && !nodes.has(id)) nodes.set(id, { op: 'add_node', tempId: id, node: shotNode(shot, position) })
	})
	// This runs after all nodes exist, so a ref to a later shot works too, although the prompt
	// forbids it.
	const edges = shots.flatMap((shot): CanvasOp[] => {
		const targetId = textOf(shot.id)
		const refs = Array.isArray(shot.refs) ? shot.refs.map(textOf) : []
		// Drops refs to the shot itself and to unknown ids. A ref that isn't text has become an
		// empty string, which is never a key of `nodes`.
		return refs
			.filter((sourceId) => sourceId !== targetId && nodes.has(sourceId) && nodes.has(targetId))
			.map((sourceId) => ({ op: 'add_edge', sourceId, targetId }))
	})
	// Nodes come before edges, so the ends of an edge are already listed when it is reached. The
	// map keeps the order of the shots.
	return [...nodes.values(), ...edges]
}

/**
 * `position` is the index in the whole list, so dropped shots leave gaps. Position 5 is column 1
 * of row 1: x = 120 + 400 = 520, y = 120 + 220 = 340, and without a heading its label is "Shot 6".
 */
function shotNode(shot: ShotListItem, position: number): OpNode {
	const { columns, left, top, columnWidth, rowHeight } = SHOT_GRID
	const shotKind = textOf(shot.kind).toLowerCase() || 'script'
	// An unknown kind such as `collage` looks like a script, while `shotKind` in the node's data
	// keeps the word.
	const style = SHOT_NODE_STYLE[shotKind] ?? SCRIPT_STYLE
	const heading = textOf(shot.heading)
	const action = textOf(shot.action)
	const label = heading || `Shot ${position + 1}`
	const text = [heading, action].filter(Boolean).join('\n\n')
	const isText = style === SCRIPT_STYLE
	// `style` is spread after the default size, so a script's 280 by 180 replaces 240 by 130. The
	// other kinds set no size and keep the default. Their `prompt` falls back to the label if
	// there is no action, so it is never empty.
	return {
		width: 240,
		height: 130,
		...style,
		label,
		description: isText ? text : action,
		x: left + (position % columns) * columnWidth,
		y: top + Math.floor(position / columns) * rowHeight,
		data: { ...(isText ? { text } : { prompt: action || label }), shotKind },
	}
}
