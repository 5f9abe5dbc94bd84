import type { ProviderEntry } from '../catalog'
import { PROVIDER_LOGOS } from './providerLogos'

/** The service's logo on a light tile, or two letters if there is no logo. */
export function ProviderLogo({ provider: { id, name, logo, color } }: { provider: ProviderEntry }) {
	const sign = PROVIDER_LOGOS[id]
	if (sign) {
		return (
			<span className="flex size-8 shrink-0 items-center justify-center rounded-md bg-white ring-1 ring-border">
				<img src={sign} alt={name} loading="lazy" className="size-5" />
			</span>
		)
	}
	return (
		<span
			aria-hidden
			className="flex size-8 shrink-0 items-center justify-center rounded-md font-semibold text-white text-xs"
			// Some services' colours are too light for white letters.
			style={{ backgroundColor: `color-mix(in srgb, ${color} 75%, black)` }}
		>
			{logo}
		</span>
	)
}
