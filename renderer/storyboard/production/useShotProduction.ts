import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef, useState } from 'react'
import type { OutlineEpisode, ShotRecord } from '#shared'
import { followJobList } from '../../core/jobEvents'
import { useLocale } from '../../core/locale'
import type { Frames } from '../frameSlots'
import { useOpenProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { useBatch } from './batch'
import { buildChapterTree, hasMultipleEpisodes } from './chapterTree'
import { type DecoratedShot, decorateShots, framesByShot } from './decorateShots'
import { filmsQuery } from './films'
import { filmChanges, pictureChanges, refusedFrames, type ShotFilm } from './finishedMedia'
import { productionActions } from './productionActions'
import {
	addVariants,
	adoptFrame,
	changeMedia,
	framesQuery,
	removeVariantAt,
	type Variants,
	variantsQuery,
} from './shotMedia'
import {
	addImageSlot,
	removeImageSlotFor,
	reorderImageSlotFor,
	setCurrentRefCap,
	toggleRefSel,
	useShotSlots,
} from './shotSlots'

const FILMS_EVERY_MS = 8000
const PICTURES_EVERY_MS = 6000

/** Those of this session are known without asking. */
const failedQuery = (projectId: string) => queryCatalog.job.listFailedPictures.queryOptions({ projectId })
const NO_FRAMES: Frames = {}
const NO_VARIANTS: Variants = {}
const NO_FILMS: ShotFilm[] = []

/** They need no component: results land whatever is on screen. */
const SHOT_ACTIONS = {
	adoptFrame,
	addVariants,
	removeVariantAt,
	addImageSlot,
	removeImageSlotFor,
	reorderImageSlotFor,
	toggleRefSel,
	setCurrentRefCap,
}

export interface ProductionInput {
	/** A storyboard is on the canvas: without one, nothing is read. */
	hasProject: boolean
	source: readonly ShotRecord[]
	outline: readonly OutlineEpisode[]
	ratio: string
}

/** Everything that is made for the shots, and what can be done with it. */
export function useShotProduction({ hasProject, source, outline, ratio }: ProductionInput) {
	const projectId = useOpenProject()
	const frames = useQuery({ ...framesQuery(projectId), enabled: hasProject })
	const variants = useQuery({ ...variantsQuery(projectId), enabled: hasProject })
	const films = useFinishedMedia(projectId, source, hasProject, frames.isSuccess && variants.isSuccess)
	const failed = useQuery({ ...failedQuery(projectId), enabled: hasProject })
	const slots = useShotSlots()
	const batch = useBatch()

	const frameByKey: Frames = frames.data ?? NO_FRAMES
	const ownFrames = useRef<Readonly<Record<string, Frames>>>({})
	const decoratedSource = useMemo((): DecoratedShot[] => {
		ownFrames.current = replaceEqualDeep(ownFrames.current, framesByShot(frameByKey))
		return decorateShots(source, ownFrames.current, films, refusedFrames(failed.data ?? [], frameByKey))
	}, [source, frameByKey, films, failed.data])
	const { locale } = useLocale()
	const epChapterMode = hasMultipleEpisodes(source)
	// biome-ignore lint/correctness/useExhaustiveDependencies: chapters without a title are named in the language of the moment
	const chapterTree = useMemo(
		() => buildChapterTree(decoratedSource, outline, epChapterMode),
		[decoratedSource, outline, epChapterMode, locale],
	)

	const latest = useRef({ hasProject, source, ratio })
	latest.current = { hasProject, source, ratio }
	const [actions] = useState(() => productionActions(() => latest.current))
	const variantsByKey = variants.data ?? NO_VARIANTS
	return useMemo(
		() => ({
			frameByKey,
			variantsByKey,
			decoratedSource,
			epChapterMode,
			chapterTree,
			...slots,
			batchPending: batch.isPending,
			/** Why the last batch was not sent, or not all of it. */
			batchError: batch.error,
			...SHOT_ACTIONS,
			...actions,
			continuity: actions.continuityOf(batch.isPending),
		}),
		[frameByKey, variantsByKey, decoratedSource, epChapterMode, chapterTree, slots, batch, actions],
	)
}
export type ShotProduction = ReturnType<typeof useShotProduction>

/** Asks for what is being made and puts what is done in its place; answers the films, newest first. */
function useFinishedMedia(
	projectId: string,
	source: readonly ShotRecord[],
	hasProject: boolean,
	isRead: boolean,
): readonly ShotFilm[] {
	const enabled = hasProject && source.length > 0
	const films = useQuery({ ...filmsQuery(projectId), enabled, refetchInterval: FILMS_EVERY_MS })
	const picturesQuery = queryCatalog.job.listShotImages.queryOptions({ projectId })
	const pictures = useQuery({ ...picturesQuery, enabled, refetchInterval: PICTURES_EVERY_MS })
	const shotIds = useMemo(() => new Set(source.map(({ id }) => id)), [source])
	useEffect(() => {
		if (!enabled) return
		const read = () => void Promise.all([films.refetch(), pictures.refetch()])
		return followJobList(({ shotId }) => shotId !== undefined, read)
	}, [enabled, films.refetch, pictures.refetch])
	// With each answer, also one that says the same: what could not be written is tried again.
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = films
		if (isRead && data) void changeMedia((media) => filmChanges(data, shotIds, media), projectId)
	}, [projectId, isRead, films.dataUpdatedAt, shotIds])
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = pictures
		if (isRead && data) void changeMedia((media) => pictureChanges(data, shotIds, media), projectId)
	}, [projectId, isRead, pictures.dataUpdatedAt, shotIds])
	return films.data ?? NO_FILMS
}
