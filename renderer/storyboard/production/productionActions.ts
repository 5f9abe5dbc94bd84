import { frameKey } from '#shared'
import { secondsOf } from '../generation/prompts'
import { materialNow } from '../storyMaterial'
import { filmShots, filmWords } from './batch'
import { briefOf } from './briefs'
import { orderFilm } from './films'
import { pickFrame } from './shotMedia'
import type { ProductionInput } from './useShotProduction'

export interface VideoOptions {
	/** The aspect ratio that the user chose. `aspectRatio` may be only the nearest one that the models offer. */
	filmRatio?: string
	aspectRatio?: string
	resolution?: string
	audio?: boolean
	picturesOnly?: boolean
	redrawnShots?: readonly string[]
}

interface SceneToBuild {
	sceneId?: string
	onlyShotIds?: string[]
}

interface Keyframe {
	sceneId?: string
	shotIds?: string[]
	keyframeIndex?: number
	fileId?: string
}

type Latest = () => Pick<ProductionInput, 'hasProject' | 'source' | 'ratio'>

/** The functions with which the page and plugins have shots filmed. */
export function productionActions(latest: Latest) {
	/** Returns `true` once all orders are in the queue. */
	async function confirmChapterVideos(
		shotIds: readonly string[],
		skipExisting: boolean,
		{ aspectRatio, audio = true, ...options }: VideoOptions = {},
	): Promise<boolean> {
		const { hasProject, source, ratio } = latest()
		if (!hasProject) return false
		const shots = source.filter(({ id }) => shotIds.includes(id))
		return await filmShots(shots, skipExisting, { ratio: aspectRatio ?? ratio, audio, ...options })
	}

	async function onBuildScene(sceneId: string, onlyShotIds: readonly string[] = []): Promise<void> {
		const { source } = latest()
		const named = source.filter(({ id }) => onlyShotIds.includes(id))
		const shots = named.length > 0 ? named : source.filter(({ scene }) => scene === sceneId)
		if (shots.length > 0)
			await confirmChapterVideos(
				shots.map(({ id }) => id),
				true,
			)
	}

	/** Gives the first of these shots another first frame, and films it from that. */
	async function onOverrideKeyframe(
		_sceneId: string,
		shotIds: readonly string[],
		_index: number,
		imageAssetUrl: string,
	) {
		const { hasProject, source, ratio } = latest()
		const shot = source.find(({ id }) => id === shotIds[0])
		if (!hasProject || !shot) return
		pickFrame(frameKey(shot.id, 0), imageAssetUrl, briefOf(shot, { filmRatio: ratio, material: materialNow() }))
		const durationSec = secondsOf(shot)
		await orderFilm({ shotId: shot.id, mode: 'i2v', prompt: filmWords(shot, true), ratio, durationSec, imageAssetUrl })
	}

	const build = async ({ sceneId, onlyShotIds }: SceneToBuild) => {
		if (sceneId) await onBuildScene(sceneId, onlyShotIds)
	}
	const override = async ({ sceneId, shotIds, keyframeIndex = 0, fileId }: Keyframe) => {
		if (sceneId && shotIds && fileId) await onOverrideKeyframe(sceneId, shotIds, keyframeIndex, fileId)
	}
	/** `onBuildScene` and `onOverrideKeyframe` in the form that plugins expect. */
	const continuityOf = (isBuilding: boolean) => ({
		state: { data: undefined, isPending: false },
		build: asMutation(build, isBuilding),
		override: asMutation(override, false),
	})
	return { confirmChapterVideos, onBuildScene, onOverrideKeyframe, continuityOf }
}

const asMutation = <Input>(mutateAsync: (input: Input) => Promise<void>, isPending: boolean) => ({
	isPending,
	mutate: (input: Input) => void mutateAsync(input),
	mutateAsync,
})
