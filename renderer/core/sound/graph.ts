/** Exponential ramps can't reach 0. */
export const SILENT = 0.0001

/** Connects the nodes in a row and gives the last one back. */
export const chain = (first: AudioNode, ...rest: AudioNode[]): AudioNode =>
	rest.reduce((from, to) => from.connect(to), first)

export function gainOf(context: BaseAudioContext, value: number): GainNode {
	const node = context.createGain()
	node.gain.value = value
	return node
}

export function filterOf(
	context: BaseAudioContext,
	type: BiquadFilterType,
	frequencyHz: number,
	q?: number,
): BiquadFilterNode {
	const node = context.createBiquadFilter()
	node.type = type
	node.frequency.value = frequencyHz
	// Without `q` the filter keeps the default of 1. The check is for `undefined`, so that 0 is
	// still applied.
	if (q !== undefined) node.Q.value = q
	return node
}

export function oscillatorOf(context: BaseAudioContext, type: OscillatorType, frequencyHz: number): OscillatorNode {
	const node = context.createOscillator()
	node.type = type
	node.frequency.value = frequencyHz
	return node
}

/**
 * The caller must start the node. With `loop` it then plays until it is stopped; otherwise it ends
 * with the buffer.
 */
export function bufferSourceOf(context: BaseAudioContext, buffer: AudioBuffer, loop = false): AudioBufferSourceNode {
	const node = context.createBufferSource()
	node.buffer = buffer
	node.loop = loop
	return node
}

type EnvelopePoint = [atSeconds: number, level: number]

/** A gain that starts at the first point and runs exponentially through the others. */
export function shapedGain(context: BaseAudioContext, [first, ...rest]: [EnvelopePoint, ...EnvelopePoint[]]): GainNode {
	const node = context.createGain()
	// Until this time the gain is still the default of 1, so a source must not start before the
	// first point.
	node.gain.setValueAtTime(first[1], first[0])
	// Each ramp begins at the point before it, so the times must ascend, and no level may be 0.
	// Halfway from 0.2 to `SILENT` the level is about 0.0045, not 0.1.
	for (const [at, level] of rest) node.gain.exponentialRampToValueAtTime(level, at)
	return node
}

/**
 * With a peak of 0.18, an attack of 5 and a decay of 90, the gain reaches 0.18 after 5 ms and
 * `SILENT` after 95 ms. It counts from the moment of the call, so the source should start then
 * too.
 */
export function envelopeGain(context: BaseAudioContext, peak: number, attackMs: number, decayMs: number): GainNode {
	const now = context.currentTime
	const peakAt = now + attackMs / 1000
	return shapedGain(context, [
		[now, SILENT],
		[peakAt, peak],
		[peakAt + decayMs / 1000, SILENT],
	])
}
