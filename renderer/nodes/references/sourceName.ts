import { beginningOf, type CanvasNode, nodeDisplayName } from '#shared'
import { kindOfType } from '../kinds/nodeKinds'
import { textOf } from '../nodeFields'
import { spokenOf } from '../sound/speech'

const LONGEST_NAME = 40

/** The name of a wired node in a message. Speech goes by its first words, because its nodes mostly have the same name. */
export function sourceName(source: CanvasNode): string {
	const isSpeech = kindOfType(source.type).id === 'audio' && !textOf(source.data?.audioName)
	const words = isSpeech ? spokenOf(source).text : ''
	return words ? beginningOf(words, LONGEST_NAME) : nodeDisplayName(source)
}
