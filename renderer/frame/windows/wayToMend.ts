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
/** The tab where the user can delete unused files. */
const FILES: Place = { tab: 'storage' }

/** Where in the settings the user can solve each problem. A `field` belongs to the provider that the reason names. */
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
	// The link to the vendor's site, where the user can also pay, is beside the key.
	accountEmpty: KEY,
	noCredit: KEY,
	needsPlan: KEY,
	modelGone: MODELS,
	modelGoneForGood: MODELS,
	modelClosed: MODELS,
	noImageModel: MODELS,
	// Not `ROUTES`, because usually none of the user's providers has a model for the task, so there is none to choose.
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
	// The tab `model_router` sets the provider for each task. A deleted provider may still be set there.
	providerGone: ROUTES,
	unsupported: ROUTES,
	noTextGeneration: ROUTES,
	noLipsync: ROUTES,
	blind: ROUTES,
}

/** Returns a function that opens the settings where the problem or its cause can be solved, or `undefined`. */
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

/** Finds the `Reason` that an error message was made from. `why` can also be a `Reason` itself. */
const reasonOf = (why: unknown): Reason | undefined =>
	typeof why === 'string' ? (heardReason(why) ?? findReason(why)) : (why as Reason | undefined)
