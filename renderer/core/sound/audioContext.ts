declare global {
	var webkitAudioContext: typeof AudioContext | undefined
}

let context: AudioContext | undefined

/** The page's one audio context, made on first use. */
export function getAudioContext(): AudioContext {
	const Context = globalThis.AudioContext ?? globalThis.webkitAudioContext
	if (!Context) throw new Error('no AudioContext')
	context ??= new Context()
	return context
}

export function closeAudioContext(): void {
	context?.close().catch(() => {})
	context = undefined
}
