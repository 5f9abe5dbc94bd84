import * as z from 'zod'

const SOURCES = ['rawText', 'assetUrl', 'url'] as const

/** Where a text comes from: typed, in an uploaded document, or on the web. */
export const DOCUMENT_SOURCE = {
	rawText: z.string().optional(),
	assetUrl: z.string().optional(),
	url: z.string().optional(),
}
export type DocumentSource = Partial<Record<(typeof SOURCES)[number], string>>

export const hasOneSource = (request: DocumentSource): boolean => SOURCES.filter((name) => request[name]).length === 1
export const ONE_SOURCE = 'Exactly one of rawText / assetUrl / url is required'
