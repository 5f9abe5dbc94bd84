interface KnownShot {
	number: number
	narration: string[]
}

/**
 * Answers like a text model that is asked to divide a scene into shots. Each line becomes a beat, and every four beats
 * a shot. If the prompt lists earlier shots, unchanged ones are answered by their number.
 */
export function readScene(prompt: string): string {
	const [, heading = '', body = ''] = /\nScene: (.*)\nBody:\n([\s\S]*)$/.exec(prompt) ?? []
	const [, listed = '[]'] = /\n# Present Shots\n.*\n```\n([\s\S]*?)\n```/.exec(prompt) ?? []
	const known: KnownShot[] = JSON.parse(listed)
	const lines = body.split('\n').filter((line) => line.trim())
	const shots = Array.from({ length: Math.ceil(lines.length / 4) }, (_, index) => {
		const narration = lines.slice(index * 4, index * 4 + 4)
		const same = known.find((shot) => shot.narration.join() === narration.join())
		return (
			same?.number ?? { desc: narration[0], durationSec: 4, shotType: 'ws', movement: 'pan', lens: null, narration }
		)
	})
	const beats = lines.map((text) => ({ kind: 'action', character: null, text }))
	const scene = { heading, summary: lines[0] ?? '', location: heading, timeOfDay: 'DAY', beats, shots }
	return `Here is the scene:\n\`\`\`json\n${JSON.stringify(scene)}\n\`\`\``
}
