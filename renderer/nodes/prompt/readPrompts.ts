import { sameJson } from '#shared'
import { HISTORY_LIMIT } from '../../canvas/history/createCanvasHistory'
import { parseJson, readStored, writeStored } from '../../core/pageStorage'
import { isRightAt, namesLost, type Place, type ReadPrompt, readPrompt, textOfPrompt } from './mentionedPictures'

const STORAGE_KEY = 'vellora:read-prompts'
/** Every undo step may hold another text of the same node. */
const MOST_OF_NODE = 2 * HISTORY_LIMIT
/** The node's prompt and its draft. */
const MOST_STORED_OF_NODE = 2
const MOST_STORED_NODES = 1000

/**
 * What the prompts of each node mention, the latest first. Only this tells that a plain name was a mention, and can be one
 * again.
 */
const read = new Map<string, ReadPrompt[]>(Object.entries(Object(parseJson(readStored(STORAGE_KEY)))))

let isStoring = false

export const hasReadPrompts = (nodeId: string): boolean => read.has(nodeId)

/** What a text of this node mentions, as far as that is known or can be read from it. */
export function readAgain(text: string, place: Place): ReadPrompt | undefined {
	const known = read.get(place.node.id)?.find((prompt) => textOfPrompt(prompt) === text && isRightAt(prompt, place))
	return known ?? readPrompt(text, place)
}

export function keepRead(nodeId: string, prompt: ReadPrompt): void {
	const others = (read.get(nodeId) ?? []).filter((other) => !sameJson(other, prompt))
	read.delete(nodeId)
	read.set(nodeId, [prompt, ...others].slice(0, MOST_OF_NODE))
	if (!isStoring) setTimeout(store)
	isStoring = true
}

/** Stores the prompts with plain names. All others can be read from their text after a restart. */
function store(): void {
	isStoring = false
	const lost = [...read].flatMap(([nodeId, prompts]) => {
		const latest = prompts.slice(0, MOST_STORED_OF_NODE).filter(namesLost)
		return latest.length > 0 ? [[nodeId, latest]] : []
	})
	writeStored(STORAGE_KEY, JSON.stringify(Object.fromEntries(lost.slice(-MOST_STORED_NODES))))
}
