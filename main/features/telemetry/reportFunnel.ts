import { appVersion } from '../../core/appVersion'
import { webBaseUrl } from '../../core/webBaseUrl'
import { type FunnelEvent, type FunnelFamily, funnelFields } from './funnelEvent'
import { markFunnelSent, readTelemetryState } from './store'

const SEND_TIMEOUT_MS = 5000

/** True when the web service accepted the event. Sends nothing without consent, and never throws. */
export async function reportFunnelEvent(event: FunnelEvent, version?: string): Promise<boolean> {
	try {
		const { consented, deviceId, sent } = await readTelemetryState()
		const fields = funnelFields(event)
		if (consented !== true || !fields) return false
		if (event.once && sent[event.family] === true) return false
		const response = await fetch(`${webBaseUrl()}/api/telemetry`, {
			method: 'POST',
			headers: { 'content-type': 'application/json' },
			body: JSON.stringify({ ...fields, deviceId, ...(version && { appVersion: version }) }),
			signal: AbortSignal.timeout(SEND_TIMEOUT_MS),
		})
		await response.body?.cancel()
		if (response.ok && event.once) await markFunnelSent(event.family)
		return response.ok
	} catch {
		return false
	}
}

/** Reports how the user answers the invitation to sign in, without making the caller wait. */
export function reportSignupPromptEvent(
	family: Extract<FunnelFamily, `desktop_signup_prompt_${string}`>,
	variant?: 'signin' | 'signup',
): void {
	const once = family === 'desktop_signup_prompt_shown'
	void reportFunnelEvent({ family, name: 'signup-prompt/first-launch', variant, once }, appVersion)
}

/** Reports a start of the app. `utmSource` names the link that the installation came from, if there is one. */
export async function reportLaunchFunnel(utmSource?: string): Promise<{ firstOpenDelivered: boolean }> {
	const launch = { name: `launch/${process.platform}`, utmSource }
	const firstOpenDelivered = await reportFunnelEvent({ ...launch, family: 'app_first_open', once: true }, appVersion)
	void reportFunnelEvent({ ...launch, family: 'desktop_first_launch', once: true }, appVersion)
	void reportFunnelEvent({ ...launch, family: 'app_opened' }, appVersion)
	return { firstOpenDelivered }
}
