import { capabilitiesOf, type ProviderModel } from '../generation/providers'
import type { PluginProviderContribution } from './pluginManifest'

/** The models of a plugin's vendor. There is at most one, and it has the name of the vendor type. */
export function contributedModels({
	type,
	modalities,
}: Pick<PluginProviderContribution, 'type' | 'modalities'>): ProviderModel[] {
	const caps = capabilitiesOf(modalities)
	return caps.length > 0 ? [{ modelId: type, caps, enabled: true, isWholeVendor: true }] : []
}
