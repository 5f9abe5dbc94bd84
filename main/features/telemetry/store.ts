import { newUuid } from '#shared'
import { queueFileTask } from '../../core/fileQueue'
import { readJsonValue, replaceFile } from '../../core/jsonFile'
import { telemetryFile } from '../../core/paths'

export interface TelemetryState {
	/** `null` if the user hasn't answered yet. */
	consented: boolean | null
	/** A random id of this installation. Until the first write, each read makes a new one. */
	deviceId: string
	/** One-time events that the web service has accepted. */
	sent: Record<string, true>
	lastDay?: string
}

export async function readTelemetryState(): Promise<TelemetryState> {
	const stored = ((await readJsonValue(telemetryFile)) ?? {}) as Partial<Record<keyof TelemetryState, unknown>>
	return {
		consented: typeof stored.consented === 'boolean' ? stored.consented : null,
		deviceId: typeof stored.deviceId === 'string' && stored.deviceId ? stored.deviceId : newUuid(),
		sent: typeof stored.sent === 'object' && stored.sent ? (stored.sent as TelemetryState['sent']) : {},
		...(typeof stored.lastDay === 'string' && { lastDay: stored.lastDay }),
	}
}

/** Reads, changes and writes in one step, so that two updates can't lose each other's change. */
function updateTelemetryState(change: (state: TelemetryState) => TelemetryState): Promise<TelemetryState> {
	return queueFileTask(telemetryFile, async () => {
		const state = change(await readTelemetryState())
		const { consented, deviceId, sent, lastDay } = state
		const stored = { consented: consented ?? undefined, deviceId, sent, lastDay: lastDay || undefined }
		await replaceFile(telemetryFile, JSON.stringify(stored))
		return state
	})
}

export const setTelemetryConsent = (consented: boolean): Promise<TelemetryState> =>
	updateTelemetryState((state) => ({ ...state, consented }))

export const markFunnelSent = (family: string): Promise<TelemetryState> =>
	updateTelemetryState((state) => ({ ...state, sent: { ...state.sent, [family]: true } }))

export const hasTelemetryConsent = async (): Promise<boolean> => (await readTelemetryState()).consented === true
