import { findReason, type Reason, type ReasonName, shortApi } from '#shared'
import { heardReason } from '../../core/heardReasons'
import { isKnownProvider } from '../../core/runners'
import { openSettings, type SettingsTabId } from './openSettings'
import { openProvider, type ProviderField } from './openWindow'

type Place = { tab: SettingsTabId } | { field: ProviderField }

const KEY: Place = { field: 'key' }
const MODELS: Place = { field: 'models' }
const PROVIDERS: Place = { tab: 'ai_providers' }
const ROUTES: Place = { tab: 'model_router' }
const ACCOUNTS: Place = { tab: 'web_accounts' }
const BUCKETS: Place = { tab: 'cloud_storage' }
/** There, files that nothing shows any more can go. */
const FILES: Place = { tab: 'storage' }

/** Where the settings mend what keeps something from being made. A field is one of the provider that the reason names. */
const PLACES: Partial<Record<ReasonName, Place>> = {
	noKey: KEY,
	keyLocked: KEY,
	wrongKey: KEY,
	keyNoLongerGood: KEY,
	refusedKey: KEY,
	needsKey: KEY,
	keyNeeded: KEY,
	keyRejected: KEY,
	keyNotTaken: KEY,
	// Beside the key stands the vendor's page, where people also pay.
	accountEmpty: KEY,
	noCredit: KEY,
	needsPlan: KEY,
	modelGone: MODELS,
	modelGoneForGood: MODELS,
	modelClosed: MODELS,
	noImageModel: MODELS,
	// Nobody of those that are set up has one: routes would offer nothing either.
	noModel: PROVIDERS,
	noProvider: PROVIDERS,
	switchedOff: PROVIDERS,
	answerCutOff: PROVIDERS,
	noProviderForCover: PROVIDERS,
	needs3dVendor: PROVIDERS,
	needsLipsyncVendor: PROVIDERS,
	noAccount: ACCOUNTS,
	sessionExpired: ACCOUNTS,
	accountsDisabled: ACCOUNTS,
	siteNoAccount: ACCOUNTS,
	siteNotReady: ACCOUNTS,
	siteNotFollowed: ACCOUNTS,
	referencesNotPublic: BUCKETS,
	noStorage: BUCKETS,
	noStorageSecret: BUCKETS,
	storageSecretLocked: BUCKETS,
	bucketGone: BUCKETS,
	noBucket: BUCKETS,
	storageInvalid: BUCKETS,
	storageKeyRefused: BUCKETS,
	storageNotAllowed: BUCKETS,
	publicEndpointRefused: BUCKETS,
	databaseFull: FILES,
	diskFull: FILES,
	// They name who is asked, also somebody who was deleted since.
	providerGone: ROUTES,
	unsupported: ROUTES,
	noTextGeneration: ROUTES,
	noLipsync: ROUTES,
	blind: ROUTES,
}

/** Opens the settings where the reason, or one behind it, can be mended; nothing where they can't. */
export function wayToMend(why: unknown): (() => void) | undefined {
	const reason = reasonOf(why)
	if (!reason) return undefined
	const { name, gaps = {}, said } = reason
	const place = PLACES[name]
	if (!place) return wayToMend(said) ?? wayToMend(gaps.cause)
	if (name === 'providerGone' && isKnownProvider(String(gaps.provider))) return undefined
	const site = gaps.provider ?? (gaps.site && `${gaps.site}-web`)
	if (place === ACCOUNTS && site) return () => openProvider(String(site), 'account')
	if ('tab' in place) return () => openSettings(place.tab)
	return () => openProvider(String(gaps.provider ?? shortApi(String(gaps.api))), place.field)
}

/** What is shown came as a sentence; one behind it may still be the reason itself. */
const reasonOf = (why: unknown): Reason | undefined =>
	typeof why === 'string' ? (heardReason(why) ?? findReason(why)) : (why as Reason | undefined)
