// Composes the background music and encodes it with ffmpeg: node scripts/make-lofi-loop.mjs
import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const target = fileURLToPath(new URL('../renderer/public/sounds/lofi-loop.mp3', import.meta.url))
const RATE = 44_100
const BEAT_SECONDS = 60 / 72
const BEATS = 32
const loop = new Float32Array(Math.round(BEATS * BEAT_SECONDS * RATE))

let seed = 7
const random = () => {
	seed = (seed * 16_807) % 2_147_483_647
	return seed / 2_147_483_647
}
const pitch = (midi) => 440 * 2 ** ((midi - 69) / 12)
const sine = (cycles) => Math.sin(2 * Math.PI * cycles)

/** Adds a sound to the loop. What is left of the sound at the end of the loop goes to the loop's beginning. */
function add(beat, seconds, sampleAt) {
	const start = Math.round(beat * BEAT_SECONDS * RATE)
	for (let i = 0; i < seconds * RATE; i++) loop[(start + i) % loop.length] += sampleAt(i / RATE)
}

function keys(beat, midi, level) {
	const f = pitch(midi)
	add(beat, 4.5, (t) => {
		const bell = (0.35 + 1.1 * Math.exp(-4 * t)) * sine(f * t)
		const tremolo = 1 + 0.12 * sine(4.2 * t)
		return level * tremolo * Math.min(1, t / 0.012) * Math.exp(-1.1 * t) * Math.sin(2 * Math.PI * f * t + bell)
	})
}
const bass = (beat, midi, beats) =>
	add(beat, beats * BEAT_SECONDS, (t) => {
		const f = pitch(midi)
		const fade = Math.min(1, t / 0.02, (beats * BEAT_SECONDS - t) / 0.08)
		return 0.1 * fade * Math.exp(-0.5 * t) * (sine(f * t) + 0.2 * sine(2 * f * t))
	})
const kick = (beat) =>
	add(
		beat,
		0.35,
		(t) => 0.24 * Math.exp(-11 * t) * Math.min(1, t / 0.003) * sine(46 * t + 1.6 * (1 - Math.exp(-28 * t))),
	)
const brush = (beat, level, decay) =>
	add(beat, 0.3, (t) => level * Math.min(1, t / 0.004) * Math.exp(-decay * t) * (random() * 2 - 1))

const chords = [
	{ root: 38, notes: [53, 57, 60, 64] },
	{ root: 43, notes: [53, 57, 59, 64] },
	{ root: 36, notes: [52, 55, 59, 62] },
	{ root: 45, notes: [52, 55, 60, 64] },
]
const melody = [
	[2.5, 72],
	[3, 69],
	[6.5, 67],
	[10, 71],
	[11, 67],
	[14.5, 64],
	[18.5, 74],
	[19, 72],
	[22, 69],
	[26.5, 67],
	[27, 71],
	[30, 72],
]

for (let bar = 0; bar < BEATS / 4; bar++) {
	const { root, notes } = chords[bar % chords.length]
	const beat = bar * 4
	for (const [i, note] of notes.entries()) keys(beat + i * 0.035, note, 0.11)
	for (const note of notes.slice(1)) keys(beat + 2.62, note, 0.06)
	bass(beat, root, 2.4)
	bass(beat + 2.6, root + (bar % 2 ? 7 : 0), 1.3)
	for (const at of [0, 2.6]) kick(beat + at)
	for (const at of [1, 3]) brush(beat + at, 0.075, 22)
	for (let half = 0; half < 8; half++) brush(beat + half / 2 + (half % 2 ? 0.1 : 0), 0.014 + 0.006 * random(), 60)
}
for (const [beat, note] of melody) keys(beat, note, 0.085)

// Three copies of the loop are filtered as one sound, and only the middle copy is kept. The filters neither start nor end
// in that copy, so it can be repeated without a click.
const seconds = loop.length / RATE
const round = Buffer.from(loop.buffer)
mkdirSync(new URL('.', `file://${target}`), { recursive: true })
const { status } = spawnSync(
	'ffmpeg',
	[
		...['-y', '-loglevel', 'error', '-f', 'f32le', '-ar', String(RATE), '-ac', '1', '-i', 'pipe:0'],
		...['-af', `highpass=f=32,lowpass=f=3400,alimiter=limit=0.8:level=false,atrim=start=${seconds}:end=${2 * seconds}`],
		...['-c:a', 'libmp3lame', '-b:a', '96k', '-map_metadata', '-1', target],
	],
	{ input: Buffer.concat([round, round, round]), stdio: ['pipe', 'inherit', 'inherit'] },
)
process.exit(status ?? 1)
