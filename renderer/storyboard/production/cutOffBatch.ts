import * as z from 'zod'
import { parseJson, readStored, writeStored } from '../../core/pageStorage'

const LeftOver = z.object({
	shotIds: z.array(z.string()),
	begunAt: z.number().default(Number.POSITIVE_INFINITY),
	skipExisting: z.boolean().default(false),
	settings: z.object({
		ratio: z.string(),
		filmRatio: z.string().optional(),
		resolution: z.string().optional(),
		audio: z.boolean(),
		picturesOnly: z.boolean().optional(),
	}),
})
export type LeftOver = z.output<typeof LeftOver>

const keyOf = (projectId: string) => `vellora:batch:${projectId}`

/** What a batch has still to order, kept for the case that the app closes before; nothing once it is through. */
export const noteLeftOver = (projectId: string, left?: LeftOver): void =>
	writeStored(keyOf(projectId), left && JSON.stringify(left))

export const readLeftOver = (projectId: string): LeftOver | undefined =>
	LeftOver.safeParse(parseJson(readStored(keyOf(projectId)))).data
