/*
 * Wires the job store, processors and helpers into a single engine instance, then subscribes to
 * its settled jobs so that completed generations feed the funnel telemetry.
 */
import { appVersion } from '../../core/appVersion'
import { broadcast } from '../../ipc/push'
import { storeGeneratedAsset } from '../assets/storeAsset'
import { hasPlace } from '../canvas/store'
import { mayVendorsCome } from '../providers/contributedVendors'
import { replaceModel } from '../providers/replacedModels'
import { reportFunnelEvent } from '../telemetry/reportFunnel'
import { convertFilm } from './convertFetched'
import { costOfMade } from './costs'
import { createJobEngine } from './createJobEngine'
import { jobStore } from './jobStore'
import { JOB_PROCESSORS } from './processors/jobProcessors'
import { storyboardDesk } from './storyboardDesk'

export const jobEngine = createJobEngine({
	store: jobStore,
	processors: JOB_PROCESSORS,
	storeAsset: storeGeneratedAsset,
	convertFilm,
	hasPlace,
	costOfMade,
	now: Date.now,
	schedule: (callback, delayMs) => setTimeout(callback, delayMs),
	cancelSchedule: clearTimeout,
	replaceModel,
	mayVendorsCome,
	storyboardDesk,
	announceNeedsLogin: (providerId, jobId) => broadcast('provider:needs-login', { providerId, jobId }),
})

/**
 * Doubles as the filter for telemetry: a job type without an entry here is not reported when it
 * settles.
 */
const MEDIA_BY_JOB_TYPE = new Map([
	['image_gen', 'image'],
	['video_gen', 'video'],
	['audio_gen', 'audio'],
	['music_gen', 'music'],
	['text_gen', 'text'],
	['lipsync_gen', 'lipsync'],
	['threed_gen', 'threed'],
])

jobEngine.onSettled(({ type, status }) => {
	const variant = MEDIA_BY_JOB_TYPE.get(type)
	// Settling covers more than success, so the status is checked too. A completed 'video_gen'
	// goes on as variant 'video'; an unlisted type gives undefined and stops here.
	if (status !== 'completed' || !variant) return
	// Not awaited, so this listener returns without waiting for the report.
	void reportFunnelEvent({ family: 'first_generation', name: 'complete', variant, once: true }, appVersion)
})
