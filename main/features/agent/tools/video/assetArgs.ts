import { withTempDir } from '../../../../core/withTempDir'
import { resolveAssetFile } from '../../../assets/assetBytes'
import { assertMediaFile } from '../../../media/assertMediaFile'
import { type ProbeResult, probeFile } from '../../../media/ffprobe'
import type { ToolInput } from '../agentTool'
import { text } from '../schemas'

export const assetUrlField = text('The asset URL of a clip, from read_canvas or list_assets.')

/** What an agent has got wrong, in words for it. */
export const textArg = (input: ToolInput, name: string, complaint: string): string => {
	const value = input[name]
	if (typeof value !== 'string' || value.trim() === '') throw new Error(complaint)
	return value.trim()
}

export const assetUrlOf = (input: ToolInput): string =>
	textArg(input, 'assetUrl', 'assetUrl is required (a canvas asset URL)')

export const numberArgs = <Name extends string>(
	input: ToolInput,
	names: readonly Name[],
	complaint: string,
): Record<Name, number> => {
	if (!names.every((name) => Number.isFinite(input[name]))) throw new Error(complaint)
	return Object.fromEntries(names.map((name) => [name, input[name]])) as Record<Name, number>
}

/** Gives the clip as a file, for as long as the task takes. */
export const withClip = <Result>(
	assetUrl: string,
	prefix: string,
	task: (clip: string, folder: string) => Promise<Result>,
): Promise<Result> =>
	withTempDir(prefix, async (folder) => task(await assertMediaFile(await resolveAssetFile(assetUrl, folder)), folder))

export const probeAsset = (assetUrl: string, signal: AbortSignal): Promise<ProbeResult> =>
	withClip(assetUrl, 'vellora-probe-', (clip) => probeFile(clip, signal))
