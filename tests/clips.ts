import { execFileSync } from 'node:child_process'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export interface ClipOptions {
	/** Such as `320x180`. */
	size: string
	fps: number
	seconds: number
	/** The pitch of the sound in Hz. Without it the film has no sound. */
	tone?: number
	/** The length of the sound, if it differs from the film's. In most films the sound is a little longer. */
	toneSeconds?: number
	colour?: string
	/** Further arguments for ffmpeg. */
	more?: string[]
}

/** Makes a small film with ffmpeg and returns its path. */
export function makeClip(
	path: string,
	{ size, fps, seconds, tone, toneSeconds = seconds, colour = 'teal', more = [] }: ClipOptions,
): string {
	const picture = ['-f', 'lavfi', '-i', `color=${colour}:s=${size}:r=${fps}:d=${seconds}`]
	const sound = tone ? ['-f', 'lavfi', '-i', `sine=${tone}:d=${toneSeconds}`] : []
	const encoding = ['-c:v', 'libx264', '-preset', 'ultrafast', '-pix_fmt', 'yuv420p', ...more, '-f', 'mp4']
	execFileSync('ffmpeg', ['-v', 'error', '-y', ...picture, ...sound, ...encoding, path])
	return path
}

/** Makes a sound with ffmpeg. The name of the file decides its format. */
export function makeTone(path: string, { tone, seconds }: { tone: number; seconds: number }): string {
	execFileSync('ffmpeg', ['-v', 'error', '-y', '-f', 'lavfi', '-i', `sine=${tone}:d=${seconds}`, path])
	return path
}

/** Makes a copy of a film in which one of the two tracks begins later. */
export function delay(track: 'picture' | 'sound', path: string, seconds: number): string {
	const copy = `${path}-late.mp4`
	const inputs = ['-itsoffset', `${seconds}`, '-i', path, '-i', path]
	const tracks = track === 'picture' ? ['-map', '0:v', '-map', '1:a'] : ['-map', '1:v', '-map', '0:a']
	execFileSync('ffmpeg', ['-v', 'error', ...inputs, ...tracks, '-c', 'copy', copy])
	return copy
}

/** The arguments that make ffmpeg write H.265. The format is `hvc1` or `hev1`. */
export const h265 = (format: string): string[] => [
	'-c:v',
	'libx265',
	'-tag:v',
	format,
	'-x265-params',
	'log-level=none',
]

/** The arguments that mark a film as HDR. White paper is #bfbfbf in HLG (`arib-std-b67`) and #949494 in PQ. */
export const hdr = (transfer: 'arib-std-b67' | 'smpte2084'): string[] => [
	...['-color_trc', transfer, '-color_primaries', 'bt2020', '-colorspace', 'bt2020nc'],
]

/**
 * Makes a white film like those of new phones. It is in HDR, its picture is stored rotated, and it has a second sound
 * track that ffmpeg can't decode.
 */
export function makePhoneClip(path: string, { size, seconds }: Pick<ClipOptions, 'size' | 'seconds'>): string {
	const spatial = ['-f', 'lavfi', '-i', `aevalsrc=0|0|0|0:c=4.0:d=${seconds}`]
	const plain = makeClip(`${path}-plain.mp4`, { size, fps: 30, seconds, tone: 440, colour: '#bfbfbf' })
	const tracks = ['-map', '0', '-map', '1', '-c:a:0', 'copy', '-c:a:1', 'alac']
	const encoding = [...hdr('arib-std-b67'), '-disposition:a:0', '0', '-disposition:a:1', 'default']
	execFileSync('ffmpeg', ['-v', 'error', '-y', '-i', plain, ...spatial, ...tracks, ...encoding, path])
	const turned = [0, 1 << 16, 0, -1 << 16, 0, 0, 0, 0, 1 << 30]
	const film = readFileSync(path)
	const matrix = film.indexOf('tkhd') + 44
	for (const [index, value] of turned.entries()) film.writeInt32BE(value, matrix + 4 * index)
	film.write('apac', film.indexOf('alac'))
	film.write('free', film.indexOf('alac'))
	writeFileSync(path, film)
	return path
}

/**
 * Makes a film that is black and silent for 8 seconds, and then white with a tone for 4 seconds. It only has two
 * pictures, because screen recordings store a picture when something changes.
 */
export function makeScreenRecording(path: string): string {
	const turnsWhite = "geq=lum='if(gte(T,8),235,16)':cb=128:cr=128"
	const picture = ['-f', 'lavfi', '-i', `color=s=64x36:r=1:d=9,${turnsWhite},mpdecimate=max=0`]
	const sound = ['-f', 'lavfi', '-i', 'sine=440:d=4,adelay=8000']
	execFileSync('ffmpeg', ['-v', 'error', ...picture, ...sound, '-fps_mode', 'vfr', path])
	return path
}

/** The brightness of a film at one time, from 0 to 255, for each of several columns. */
export function brightnessAt(path: string, second: number, columns = 1): number[] {
	const picture = ['-frames:v', '1', '-vf', `scale=${columns}:1:flags=area,format=gray`, '-f', 'rawvideo', '-']
	return [...execFileSync('ffmpeg', ['-v', 'error', '-ss', `${second}`, '-i', path, ...picture])]
}

/** The loudness in dB of a part of a film, or only of one tone in it. Silence has -91. */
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

/** Returns a PATH with an ffmpeg that first runs a line of shell code. */
export function pathWithFfmpeg(folder: string, line: string): string {
	mkdirSync(folder, { recursive: true })
	const ffmpeg = execFileSync('which', ['ffmpeg'], { encoding: 'utf8' }).trim()
	writeFileSync(join(folder, 'ffmpeg'), `#!/bin/sh\n${line}\nexec ${ffmpeg} "$@"`, { mode: 0o755 })
	return `${folder}:${process.env.PATH}`
}

/** The command lines of the ffmpeg processes that name this file. */
export function ffmpegsOn(name: string): string[] {
	const lines = execFileSync('ps', ['-eo', 'args'], { encoding: 'utf8' }).split('\n')
	return lines.filter((line) => /^\S*ffmpeg /.test(line) && line.includes(name))
}
