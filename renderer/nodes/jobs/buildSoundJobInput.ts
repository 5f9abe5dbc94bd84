/*
 * Makes the inputs of speech and music jobs from a node's data and its chosen model. A prompt that
 * the caller passes replaces the stored one, even if it is empty.
 */
import { type CanvasNode, definedOnly, speechSpeed } from '#shared'
import { nodeModelRef } from '../models'
import { nodePrompt, textOf } from '../nodeFields'
import { speechOf } from '../sound/speech'

export function buildAudioJobInput(node: CanvasNode, prompt = nodePrompt(node)) {
	const { voice, speed, durationSec } = speechOf(node)
	const { providerId, modelId: model } = nodeModelRef(node)
	return definedOnly({
		prompt,
		voice: voice.id,
		speed: speechSpeed(speed),
		durationSec: Number.isFinite(durationSec) ? durationSec : undefined,
		providerId,
		model,
	})
}

/** Nothing but its prompt says what a song is to be: its description would make one too. */
export function buildMusicJobInput(node: CanvasNode, prompt = textOf(node.data?.prompt) ?? '') {
	const { providerId, modelId: model } = nodeModelRef(node)
	// Only a missing or null length becomes 30 seconds. A stored 0 stays 0.
	const durationSec = Number(node.data?.durationSec ?? 30)
	return definedOnly({ prompt: prompt.trim(), durationSec, providerId, model })
}
