/*
 * Gathers the stored frames, variants and briefs of the open project, the films and pictures that
 * are still being made, and the slots and batch state of the page. From these it derives the
 * decorated shots and the chapter tree, and returns them in one memoized object with the functions
 * that change them. Stored media is read first, because finished pictures and films are placed
 * only after all three reads have succeeded. The actions are created once and look up the current
 * input through a ref.
 */
import { replaceEqualDeep, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useRef, useState } from 'react'
import { type Briefs, briefsOf, FILM_SLOT, frameKey, hasEnded, type OutlineEpisode, type ShotRecord } from '#shared'
import { useLocale } from '../../core/locale'
import { writeStored } from '../../core/pageStorage'
import { queuedBatches } from '../cancelBatches'
import type { Frames } from '../frameSlots'
import { useOpenProject } from '../openProject'
import { useStoryMaterial } from '../storyMaterial'
import { frameJobFor, useBatch } from './batch'
import { briefOf, openingFrame } from './briefs'
import { buildChapterTree, hasMultipleEpisodes } from './chapterTree'
import { type DecoratedShot, decorateShots, framesByShot } from './decorateShots'
import { fittingFilm, isFilmed } from './finishedMedia'
import { productionActions } from './productionActions'
import {
	addVariants,
	adoptFrame,
	briefsQuery,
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
import { useFinishedMedia } from './useFinishedMedia'

/**
 * These stand in while there is no data. As constants they stay the same object between renders,
 * whereas a new `{}` each time would make the memos below run again.
 */
const NO_FRAMES: Frames = {}
const NO_VARIANTS: Variants = {}
const NO_BRIEFS: Briefs = {}

/** Functions outside of React, because they are also called while no storyboard is on screen. */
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
	/** A storyboard is on the canvas. Without one, nothing is read. */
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
	// One failed or pending read keeps this false, and then `useFinishedMedia` places nothing,
	// since it couldn't know what the shots already have.
	const isRead = frames.isSuccess && variants.isSuccess && briefs.isSuccess
	const { films, pictures } = useFinishedMedia(projectId, source, { hasProject, isRead })
	const slots = useShotSlots()
	const batch = useBatch()

	const frameByKey: Frames = frames.data ?? NO_FRAMES
	// The frames by shot from the last run, kept to be compared with the next ones. It is a ref
	// because changing it must not cause a render.
	const ownFrames = useRef<Readonly<Record<string, Frames>>>({})
	const variantsByKey = variants.data ?? NO_VARIANTS
	const material = useStoryMaterial()
	const decoratedSource = useMemo((): DecoratedShot[] => {
		// `replaceEqualDeep` returns the former object for each part that is deeply equal. A new
		// picture in one shot thus changes that shot's entry, while the entries of the others keep
		// their identity.
		ownFrames.current = replaceEqualDeep(ownFrames.current, framesByShot(frameByKey))
		const media = { frames: frameByKey, variants: variantsByKey, briefs: briefs.data ?? NO_BRIEFS }
		const look = { filmRatio: ratio, material }
		const openings = new Map(source.map((shot) => [shot.id, openingFrame(shot, media, look)]))
		const underWay = pictures.filter((picture) => !hasEnded(picture))
		const awaited = new Set(underWay.map(({ shotId }) => shotId))
		// Shots for which a picture that `frameJobFor` accepts is still under way. The check of
		// `awaited` comes first, so the brief isn't built for shots without any running picture.
		const drawn = new Set(
			source
				.filter((shot) => awaited.has(shot.id) && frameJobFor(briefOf(shot, look), shot, underWay, media))
				.map(({ id }) => id),
		)
		// A shot whose picture is being drawn gets no former film. For the others, an opening of
		// `null` is passed on as `undefined`.
		const formerFilmOf = ({ id }: ShotRecord) =>
			drawn.has(id) ? undefined : fittingFilm(id, openings.get(id) ?? undefined, media)
		const formerFilms = new Map(source.map((shot) => [shot.id, formerFilmOf(shot)]))
		// The first brief of the film in the shot's film slot. Without a film, the lookup runs
		// with an empty id.
		const filmFrameOf = ({ id }: ShotRecord) => briefsOf(frameByKey[frameKey(id, FILM_SLOT)] ?? '', media.briefs)[0]
		const filmFrames = new Map(source.map((shot) => [shot.id, filmFrameOf(shot)]))
		const filmed = source.filter(({ id }) => isFilmed(id, media, ratio)).map(({ id }) => id)
		return decorateShots(source, {
			frames: ownFrames.current,
			films,
			filmed: new Set(filmed),
			openings,
			formerFilms,
			filmFrames,
			drawn,
		})
	}, [source, frameByKey, variantsByKey, briefs.data, films, pictures, ratio, material])
	// Read for the dependencies of `chapterTree`, so that a change of language builds the tree
	// again.
	const { locale } = useLocale()
	const epChapterMode = hasMultipleEpisodes(source)
	// biome-ignore lint/correctness/useExhaustiveDependencies: chapters without a title are named in the language of the moment
	const chapterTree = useMemo(
		() => buildChapterTree(decoratedSource, outline, epChapterMode),
		[decoratedSource, outline, epChapterMode, locale],
	)

	const latest = useRef({ hasProject, source, ratio })
	// Set during each render, so that an action called later sees the project, shots and ratio of
	// the latest render and not those of the first.
	latest.current = { hasProject, source, ratio }
	// The initializer of `useState` runs once, so the actions keep their identity for the life of
	// the component and don't invalidate the memo of the result.
	const [actions] = useState(() => productionActions(() => latest.current))
	// Deletes an entry of earlier releases, which stored there what a batch still had to order.
	useEffect(() => writeStored(`vellora:batch:${projectId}`, undefined), [projectId])
	// Pictures without a `shotId` are left out, as they belong to no shot. Films are taken as they
	// are.
	const batches = useMemo(
		() => queuedBatches([...films, ...pictures.filter(({ shotId }) => shotId)]),
		[films, pictures],
	)
	// Consumers get this object through a context, so a new identity renders all of them. Any
	// further value that is used in it must also be among the dependencies, or they keep seeing
	// the old one. Of two entries with the same name the later wins, so `actions` goes before
	// `SHOT_ACTIONS` and `slots`.
	return useMemo(
		() => ({
			frameByKey,
			variantsByKey,
			decoratedSource,
			epChapterMode,
			chapterTree,
			...slots,
			batchPending: batch.isPending,
			/** Why the last batch, or a part of it, was not sent. */
			batchError: batch.error,
			batches,
			...SHOT_ACTIONS,
			...actions,
			continuity: actions.continuityOf(batch.isPending),
		}),
		[frameByKey, variantsByKey, decoratedSource, epChapterMode, chapterTree, slots, batch, batches, actions],
	)
}
export type ShotProduction = ReturnType<typeof useShotProduction>
