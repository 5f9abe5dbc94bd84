import { capabilitiesOf, type ProviderModel } from '../generation/providers'
import type { PluginProviderContribution } from './pluginManifest'

/** A vendor that a plugin has brought has one model, of the same name. */
export function contributedModels({
	type,
	modalities,
}: Pick<PluginProviderContribution, 'type' | 'modalities'>): ProviderModel[] {
	const caps = capabilitiesOf(modalities)
	return caps.length > 0 ? [{ modelId: type, caps, enabled: true, isWholeVendor: true }] : []
}
