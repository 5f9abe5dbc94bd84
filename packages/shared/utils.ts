import { type ClassValue, clsx } from 'clsx'
import { twMerge } from 'tailwind-merge'

/** Joins CSS class names; of two conflicting utility classes the later one wins. */
export const cn = (...classes: ClassValue[]): string => twMerge(clsx(classes))

export const newUuid = (): string => globalThis.crypto.randomUUID()

/** All UUIDs in a text, in lower case. */
export const uuidsIn = (text: string): string[] =>
	text.match(/[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/gi)?.map((id) => id.toLowerCase()) ?? []

export const beginningOf = (text: string, longest: number): string =>
	text.length > longest ? `${text.slice(0, longest - 1)}…` : text

/** The message of an error. Any other thrown value is turned into a text. */
export const errorText = (thrown: unknown): string => (thrown instanceof Error ? thrown.message : String(thrown))

export const mapValues = <From, To>(
	record: Readonly<Record<string, From>>,
	change: (value: From, name: string) => To,
): Record<string, To> => Object.fromEntries(Object.entries(record).map(([name, value]) => [name, change(value, name)]))

/** Removes fields that are `undefined`, because they would overwrite others when objects are merged. */
export const definedOnly = <Fields extends object>(fields: Fields): Fields =>
	Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined)) as Fields
