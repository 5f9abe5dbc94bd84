import { rm } from 'node:fs/promises'
import { readJsonValue, writeJsonFile } from '../../core/jsonFile'
import { attributionFile } from '../../core/paths'
import { reportLaunchFunnel } from '../telemetry/reportFunnel'
import type { Attribution } from './parseDeepLink'

/** The link that has led the user to the app. `null` if there was none, or once the first start has been reported. */
export async function readAttribution(): Promise<Attribution | null> {
	const stored = (await readJsonValue(attributionFile)) as Attribution | null
	return typeof stored?.utm_source === 'string' ? stored : null
}

export const saveAttribution = (attribution: Attribution): Promise<void> => writeJsonFile(attributionFile, attribution)

export async function reportLaunch(): Promise<void> {
	const utmSource = (await readAttribution())?.utm_source
	const { firstOpenDelivered } = await reportLaunchFunnel(utmSource)
	if (firstOpenDelivered && utmSource) await rm(attributionFile, { force: true })
}
