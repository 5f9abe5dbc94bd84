import { type ClassValue, clsx } from 'clsx'
import { twMerge } from 'tailwind-merge'

/** Joins CSS class names; of two conflicting utility classes the later one wins. */
export const cn = (...classes: ClassValue[]): string => twMerge(clsx(classes))

export const newUuid = (): string => globalThis.crypto.randomUUID()
