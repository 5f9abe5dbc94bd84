import { execFileSync } from 'node:child_process'

export interface ClipOptions {
	/** "320x180" */
	size: string
	fps: number
	seconds: number
	/** In Hz; a silent clip has none. */
	tone?: number
	/** Most films sound on a little after their last picture. */
	toneSeconds?: number
	colour?: string
}

/** Has ffmpeg make a small film. */
export function makeClip(
	path: string,
	{ size, fps, seconds, tone, toneSeconds = seconds, colour = 'teal' }: ClipOptions,
): string {
	const picture = ['-f', 'lavfi', '-i', `color=${colour}:s=${size}:r=${fps}:d=${seconds}`]
	const sound = tone ? ['-f', 'lavfi', '-i', `sine=${tone}:d=${toneSeconds}`] : []
	const encoding = ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', '-f', 'mp4']
	execFileSync('ffmpeg', ['-v', 'error', '-y', ...picture, ...sound, ...encoding, path])
	return path
}

/** The same for a sound; its name tells the format. */
export function makeTone(path: string, { tone, seconds }: { tone: number; seconds: number }): string {
	execFileSync('ffmpeg', ['-v', 'error', '-y', '-f', 'lavfi', '-i', `sine=${tone}:d=${seconds}`, path])
	return path
}

/** A copy whose picture begins later than its sound. */
export function delayPicture(path: string, seconds: number): string {
	const copy = `${path}-late.mp4`
	const inputs = ['-itsoffset', `${seconds}`, '-i', path, '-i', path]
	execFileSync('ffmpeg', ['-v', 'error', ...inputs, '-map', '0:v', '-map', '1:a', '-c', 'copy', copy])
	return copy
}

/** How loud a part of a film is, or one tone in it, in dB; digital silence has -91. */
export function loudness(path: string, fromSec: number, seconds: number, tone?: number): number {
	const args = ['-hide_banner', '-nostats', '-ss', `${fromSec}`, '-t', `${seconds}`, '-i', path]
	const output = execFileSync('sh', [
		'-c',
		'"$@" 2>&1',
		'sh',
		'ffmpeg',
		...args,
		'-af',
		`${tone ? `bandpass=${tone}:width_type=h:width=20,` : ''}volumedetect`,
		'-f',
		'null',
		'-',
	])
	return Number(/mean_volume: (\S+)/.exec(output.toString())?.[1])
}

/** The command lines of the ffmpeg processes that work on such a file. */
export function ffmpegsOn(name: string): string[] {
	const lines = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).split('\n')
	return lines.filter((line) => /^\S*ffmpeg /.test(line) && line.includes(name))
}
