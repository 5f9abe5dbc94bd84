import { sameJson } from '#shared'
import { HISTORY_LIMIT } from '../../canvas/history/createCanvasHistory'
import { parseJson, readStored, writeStored } from '../../core/pageStorage'
import { isRightAt, namesLost, type Place, type ReadPrompt, readPrompt, textOfPrompt } from './mentionedPictures'

const STORAGE_KEY = 'vellora:prompt-mentions'
/** How many texts are remembered for a node. Every undo step may have another one. */
const MOST_OF_NODE = 2 * HISTORY_LIMIT
/** How many texts are stored for a node. It may have a prompt and a draft. */
const MOST_STORED_OF_NODE = 2
const MOST_STORED_NODES = 1000

/**
 * What prompts mention, by the id of their node, the latest first. Without this record, a plain name that has replaced
 * a mention could not become a mention again.
 */
const remembered = new Map<string, ReadPrompt[]>(Object.entries(Object(parseJson(readStored(STORAGE_KEY)))))

let isStoring = false

export const hasRemembered = (nodeId: string): boolean => remembered.has(nodeId)

/** Finds out what a text of the node mentions. What is remembered for this text counts first, then the text itself. */
export function recallPrompt(text: string, place: Place): ReadPrompt | undefined {
	const texts = remembered.get(place.node.id) ?? []
	const known = texts.find((prompt) => textOfPrompt(prompt) === text && isRightAt(prompt, place))
	if (known) return known
	const read = readPrompt(text, place)
	// A text that isn't remembered is probably the node's last one with a few changes. So `countsEmpty` stays set if it
	// was set for the last one.
	return read && texts[0]?.countsEmpty ? { ...read, countsEmpty: true } : read
}

export function rememberPrompt(nodeId: string, prompt: ReadPrompt): void {
	const others = (remembered.get(nodeId) ?? []).filter((other) => !sameJson(other, prompt))
	remembered.delete(nodeId)
	remembered.set(nodeId, [prompt, ...others].slice(0, MOST_OF_NODE))
	if (!isStoring) setTimeout(store)
	isStoring = true
}

/** Stores the latest prompts in which plain names have replaced mentions, because their text doesn't tell that. */
function store(): void {
	isStoring = false
	const lost = [...remembered].flatMap(([nodeId, prompts]) => {
		const latest = prompts.slice(0, MOST_STORED_OF_NODE).filter(namesLost)
		return latest.length > 0 ? [[nodeId, latest]] : []
	})
	writeStored(STORAGE_KEY, JSON.stringify(Object.fromEntries(lost.slice(-MOST_STORED_NODES))))
}
