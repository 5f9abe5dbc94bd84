import {
	ACCOUNT_LABEL_MAX,
	definedOnly,
	type ProviderSessionStatus,
	type ProviderSessionView,
	type SiteMedia,
} from '#shared'
import { changeJsonList, readJsonList } from '../../../core/jsonList'
import { providerSessionsFile } from '../../../core/paths'
import { needsReprotect, protectSecret, unprotectSecret } from '../../../core/secrets'
import { broadcast } from '../../../ipc/push'
import { accountNumber, isAccountOf } from './accountIds'

/** An account at a service's web site, as it is stored. */
export interface ProviderSessionRecord {
	/** The account's id. */
	providerId: string
	status: ProviderSessionStatus
	/**
	 * A copy of the site's cookies from the browser profile, protected by `protectSecret`. Requests with these cookies
	 * count as the user's own.
	 */
	cookieHeaderEnc?: string
	/** Further headers as a JSON object, protected too. Only older releases wrote them. */
	extraHeadersEnc?: string
	encrypted: boolean
	userAgent?: string
	lastLoginAt?: number
	lastVerifiedAt?: number
	label?: string
	disabled?: true
	/** When the free quota was used up, by kind of media. Older releases stored one time for all kinds. */
	quotaExhaustedAt?: QuotaMarks | number
}

type QuotaMarks = Partial<Record<SiteMedia, number>>

const isRecord = (entry: unknown): entry is ProviderSessionRecord =>
	typeof (entry as ProviderSessionRecord | null)?.providerId === 'string'

const readRecords = async (): Promise<ProviderSessionRecord[]> =>
	(await readJsonList(providerSessionsFile)).filter(isRecord)

/** Changes the stored accounts and tells every window, because jobs change them too. */
const changeRecords = <Result>(
	change: (
		records: ProviderSessionRecord[],
		write: (records: ProviderSessionRecord[]) => Promise<void>,
	) => Promise<Result>,
): Promise<Result> =>
	changeJsonList(providerSessionsFile, (stored, write) =>
		change(stored.filter(isRecord), async (records) => {
			await write(records)
			broadcast('provider:sessions-changed')
		}),
	)

export const findProviderSession = async (accountId: string): Promise<ProviderSessionRecord | undefined> =>
	(await readRecords()).find(({ providerId }) => providerId === accountId)

/** The provider's accounts, sorted by `accountNumber`. */
export const accountsOf = async (providerId: string): Promise<ProviderSessionRecord[]> =>
	(await readRecords())
		.filter((record) => isAccountOf(providerId, record.providerId))
		.sort((a, b) => accountNumber(a.providerId) - accountNumber(b.providerId))

/** Replaces the account's record. The new one goes to the end of the list. */
export const putProviderSession = (
	make: (old: ProviderSessionRecord | undefined) => ProviderSessionRecord,
	accountId: string,
): Promise<void> =>
	changeRecords((records, write) => {
		const others = records.filter(({ providerId }) => providerId !== accountId)
		return write([...others, make(records.find(({ providerId }) => providerId === accountId))])
	})

type Patch = Partial<ProviderSessionRecord>

/** A field given as `undefined` is cleared. Nothing is written for an account without a record. */
export const patchProviderSession = (
	accountId: string,
	patch: Patch | ((record: ProviderSessionRecord) => Patch),
): Promise<ProviderSessionRecord | undefined> =>
	changeRecords(async (records, write) => {
		const patched = (record: ProviderSessionRecord) => ({
			...record,
			...(typeof patch === 'function' ? patch(record) : patch),
		})
		const changed = records.map((record) => (record.providerId === accountId ? patched(record) : record))
		const record = changed.find(({ providerId }) => providerId === accountId)
		if (record) await write(changed)
		return record
	})

export const deleteProviderSession = (accountId: string): Promise<void> =>
	changeRecords((records, write) => write(records.filter(({ providerId }) => providerId !== accountId)))

/** The time from which the quota no longer counts as used up: a little after the next midnight. */
export function quotaParkedUntil(exhaustedAt: number): number {
	const day = new Date(exhaustedAt)
	return new Date(day.getFullYear(), day.getMonth(), day.getDate(), 24, 5).getTime()
}

export function quotaMarksOf({ quotaExhaustedAt: marks = {} }: ProviderSessionRecord): QuotaMarks {
	return typeof marks === 'number' ? { image: marks, video: marks, music: marks } : marks
}

/** The kinds of media for which the account has no free quota now, each with the time when that was noted. */
export const parkedMedia = (record: ProviderSessionRecord, now: number): [SiteMedia, number][] =>
	(Object.entries(quotaMarksOf(record)) as [SiteMedia, number][]).filter(
		// A time in the future was noted while the computer's clock was wrong, so it doesn't count.
		([, exhaustedAt]) => exhaustedAt <= now && now < quotaParkedUntil(exhaustedAt),
	)

export function toSessionView(record: ProviderSessionRecord, now = Date.now()): ProviderSessionView {
	const { providerId, status, lastLoginAt, lastVerifiedAt, label, disabled } = record
	const exhausted = parkedMedia(record, now)
	const parked = exhausted.length > 0 && {
		parked: exhausted.map(([media]) => media),
		parkedUntil: Math.max(...exhausted.map(([, exhaustedAt]) => quotaParkedUntil(exhaustedAt))),
	}
	const account = accountNumber(providerId)
	return { ...definedOnly({ providerId, status, lastLoginAt, lastVerifiedAt, account, label, disabled }), ...parked }
}

export const listProviderSessionViews = async (): Promise<ProviderSessionView[]> =>
	(await readRecords()).map((record) => toSessionView(record))

export const shortLabel = (label: string): string | undefined =>
	[...label.trim()].slice(0, ACCOUNT_LABEL_MAX).join('') || undefined

export const sessionCookieHeader = ({ cookieHeaderEnc, encrypted }: ProviderSessionRecord): string | undefined =>
	(cookieHeaderEnc && unprotectSecret(cookieHeaderEnc, encrypted)) || undefined

export function sessionExtraHeaders({
	extraHeadersEnc,
	encrypted,
}: ProviderSessionRecord): Record<string, string> | undefined {
	if (!extraHeadersEnc) return undefined
	try {
		const headers = JSON.parse(unprotectSecret(extraHeadersEnc, encrypted))
		return typeof headers === 'object' && headers !== null && !Array.isArray(headers) ? headers : undefined
	} catch {
		return undefined
	}
}

/** Encrypts secrets that were stored as plain text, if that is possible now. Returns how many accounts it changed. */
export const reprotectProviderSessions = (): Promise<number> =>
	changeRecords(async (records, write) => {
		const open = records.filter(
			(record) => needsReprotect(record.encrypted) && (record.cookieHeaderEnc || record.extraHeadersEnc),
		)
		if (open.length > 0) await write(records.map((record) => (open.includes(record) ? reprotect(record) : record)))
		return open.length
	})

function reprotect(record: ProviderSessionRecord): ProviderSessionRecord {
	const again = (blob: string | undefined) => blob && protectSecret(unprotectSecret(blob, false)).blob
	const { cookieHeaderEnc, extraHeadersEnc } = record
	return {
		...record,
		...definedOnly({ cookieHeaderEnc: again(cookieHeaderEnc), extraHeadersEnc: again(extraHeadersEnc) }),
		encrypted: true,
	}
}
