import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef, useState } from 'react'
import { hasEnded, type JobRecord, type OutlineEpisode, type ShotRecord } from '#shared'
import { followJobList } from '../../core/jobEvents'
import { useLocale } from '../../core/locale'
import { writeStored } from '../../core/pageStorage'
import type { Frames } from '../frameSlots'
import { useOpenProject } from '../openProject'
import { type PlacedPicture, placedQuery } from '../placedPictures'
import { useStoryMaterial } from '../storyMaterial'
import { announceJobs } from './announceJobs'
import { drawingFor, useBatch } from './batch'
import { type Briefs, briefOf, fittingFilm, openingFrame } from './briefs'
import { buildChapterTree, hasMultipleEpisodes } from './chapterTree'
import { type DecoratedShot, decorateShots, framesByShot } from './decorateShots'
import { filmsQuery } from './films'
import { filmChanges, picturesQuery, type ShotFilm, takePictures } from './finishedMedia'
import { landPictures } from './landPictures'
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

const NO_FRAMES: Frames = {}
const NO_VARIANTS: Variants = {}
const NO_BRIEFS: Briefs = {}
const NO_FILMS: ShotFilm[] = []
const NO_PICTURES: PlacedPicture[] = []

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
	const { films, pictures } = useFinishedMedia(projectId, source, hasProject, isRead)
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
		const formerFilms = new Map(source.map(({ id }) => [id, fittingFilm(id, openings.get(id) ?? undefined, media)]))
		const underWay = pictures.filter((picture) => !hasEnded(picture))
		const missing = underWay.length > 0 ? source.filter(({ id }) => openings.get(id) === null) : []
		const drawn = missing.filter((shot) => drawingFor(briefOf(shot, look), shot.id, underWay)).map(({ id }) => id)
		return decorateShots(source, { frames: ownFrames.current, films, openings, formerFilms, drawn: new Set(drawn) })
	}, [source, frameByKey, variantsByKey, briefs.data, films, pictures, ratio, material])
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
	// Earlier releases noted there what a batch had still to order.
	useEffect(() => writeStored(`vellora:batch:${projectId}`, undefined), [projectId])
	const batches = useMemo(() => queuedBatches([...films, ...pictures]), [films, pictures])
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
			/** Those of which nobody has been asked for all yet. */
			batches,
			...SHOT_ACTIONS,
			...actions,
			continuity: actions.continuityOf(batch.isPending),
		}),
		[frameByKey, variantsByKey, decoratedSource, epChapterMode, chapterTree, slots, batch, batches, actions],
	)
}
export type ShotProduction = ReturnType<typeof useShotProduction>

/** Asks for what is being made and puts what is done in its place; answers the films, newest first. */
function useFinishedMedia(
	projectId: string,
	source: readonly ShotRecord[],
	hasProject: boolean,
	isRead: boolean,
): { films: readonly ShotFilm[]; pictures: readonly PlacedPicture[] } {
	const enabled = hasProject && source.length > 0
	const films = useQuery({ ...filmsQuery(projectId), enabled, refetchInterval: FILMS_EVERY_MS })
	const pictures = useQuery({ ...placedQuery(projectId), enabled, refetchInterval: PICTURES_EVERY_MS })
	/** That the storyboard hasn't ordered itself. */
	const others = useQuery({ ...picturesQuery(projectId), enabled, refetchInterval: PICTURES_EVERY_MS })
	const shots = useMemo(() => new Map(source.map((shot) => [shot.id, shot])), [source])
	useEffect(() => {
		if (!enabled) return
		const read = () => void Promise.all([films.refetch(), pictures.refetch(), others.refetch()])
		return followJobList(({ shotId, entityId }) => (shotId ?? entityId) !== undefined, read)
	}, [enabled, films.refetch, pictures.refetch, others.refetch])
	const latest = useRef(shots)
	latest.current = shots
	// Shots that have moved have other codes than ids.
	const codeOf = (shotId: string) => latest.current.get(shotId)?.code
	// biome-ignore lint/correctness/useExhaustiveDependencies: it looks them up when there is news
	useEffect(() => (enabled ? announceJobs(projectId, codeOf) : undefined), [enabled, projectId])
	// With each answer, also one that says the same: what could not be written is tried again.
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = films
		if (isRead && data) void changeMedia((media) => filmChanges(data, shots, media), projectId)
	}, [projectId, isRead, films.dataUpdatedAt, shots])
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = others
		if (isRead && data) void takePictures(data, shots, projectId)
	}, [projectId, isRead, others.dataUpdatedAt, shots])
	// biome-ignore lint/correctness/useExhaustiveDependencies: see above
	useEffect(() => {
		const { data } = pictures
		if (isRead && data) void landPictures(data, shots, projectId)
	}, [projectId, isRead, pictures.dataUpdatedAt, shots])
	return { films: films.data ?? NO_FILMS, pictures: pictures.data ?? NO_PICTURES }
}

type Batched = Pick<JobRecord, 'status'> & { batch?: string; shotId?: string }

const queuedBatches = (jobs: readonly Batched[]): string[] => [
	...new Set(jobs.flatMap(({ batch, status, shotId }) => (batch && shotId && status === 'queued' ? [batch] : []))),
]
