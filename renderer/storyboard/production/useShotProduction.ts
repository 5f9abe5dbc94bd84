import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef, useState } from 'react'
import type { OutlineEpisode, ShotRecord } from '#shared'
import { followJobList } from '../../core/jobEvents'
import { useLocale } from '../../core/locale'
import type { Frames } from '../frameSlots'
import { useOpenProject } from '../openProject'
import { queryCatalog } from '../queryCatalog'
import { useStoryMaterial } from '../storyMaterial'
import { announceFilms } from './announceFilms'
import { resumeBatch, useBatch } from './batch'
import { type Briefs, briefOf, openingFrame } from './briefs'
import { buildChapterTree, hasMultipleEpisodes } from './chapterTree'
import { type DecoratedShot, decorateShots, framesByShot } from './decorateShots'
import { filmsQuery } from './films'
import { filmChanges, picturesQuery, refusedFrames, type ShotFilm, takePictures } from './finishedMedia'
import { productionActions } from './productionActions'
import {
	addVariants,
	adoptFrame,
	briefsQuery,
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
const NO_BRIEFS: Briefs = {}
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
	const briefs = useQuery({ ...briefsQuery(projectId), enabled: hasProject })
	const isRead = frames.isSuccess && variants.isSuccess && briefs.isSuccess
	const films = useFinishedMedia(projectId, source, hasProject, isRead)
	const failed = useQuery({ ...failedQuery(projectId), enabled: hasProject })
	const slots = useShotSlots()
	const batch = useBatch()

	const frameByKey: Frames = frames.data ?? NO_FRAMES
	const ownFrames = useRef<Readonly<Record<string, Frames>>>({})
	const variantsByKey = variants.data ?? NO_VARIANTS
	const material = useStoryMaterial()
	const decoratedSource = useMemo((): DecoratedShot[] => {
		ownFrames.current = replaceEqualDeep(ownFrames.current, framesByShot(frameByKey))
		const media = { frames: frameByKey, variants: variantsByKey, briefs: briefs.data ?? NO_BRIEFS }
		const look = { filmRatio: ratio, material }
		const openings = new Map(source.map((shot) => [shot.id, openingFrame(shot, media, look)]))
		const missing = source.filter(({ id }) => openings.get(id) === null)
		const briefsOfMissing = new Map(missing.map((shot) => [shot.id, briefOf(shot, look)]))
		const refused = refusedFrames(failed.data ?? [], frameByKey, briefsOfMissing)
		return decorateShots(source, { frames: ownFrames.current, films, refused, openings })
	}, [source, frameByKey, variantsByKey, briefs.data, films, failed.data, ratio, material])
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
	const isReady = isRead && source.length > 0
	// biome-ignore lint/correctness/useExhaustiveDependencies: each project has its own
	useEffect(() => {
		if (isReady) void resumeBatch(() => latest.current.source)
	}, [projectId, isReady])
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
	const pictures = useQuery({ ...picturesQuery(projectId), enabled, refetchInterval: PICTURES_EVERY_MS })
	const shots = useMemo(() => new Map(source.map((shot) => [shot.id, shot])), [source])
	useEffect(() => {
		if (!enabled) return
		const read = () => void Promise.all([films.refetch(), pictures.refetch()])
		return followJobList(({ shotId }) => shotId !== undefined, read)
	}, [enabled, films.refetch, pictures.refetch])
	const latest = useRef(shots)
	latest.current = shots
	// Shots that have moved have other codes than ids.
	const codeOf = (shotId: string) => latest.current.get(shotId)?.code
	// biome-ignore lint/correctness/useExhaustiveDependencies: it looks them up when there is news
	useEffect(() => (enabled ? announceFilms(projectId, codeOf) : undefined), [enabled, projectId])
	// With each answer, also one that says the same: what could not be written is tried again.
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = films
		if (isRead && data) void changeMedia((media) => filmChanges(data, shots, media), projectId)
	}, [projectId, isRead, films.dataUpdatedAt, shots])
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = pictures
		if (isRead && data) void takePictures(data, shots, projectId)
	}, [projectId, isRead, pictures.dataUpdatedAt, shots])
	return films.data ?? NO_FILMS
}
