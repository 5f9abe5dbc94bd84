import { AudioLines, Image, type LucideIcon, Video } from 'lucide-react'
import type { AssetKind } from '../references/upstreamAssets'

/** The icon and colours by which people tell pictures, films and sounds apart. */
export const ASSET_KIND_LOOKS: Record<AssetKind, { Icon: LucideIcon; ink: string; tint: string }> = {
	image: { Icon: Image, ink: 'text-primary-ink', tint: 'bg-primary/15' },
	video: { Icon: Video, ink: 'text-info-ink', tint: 'bg-info/15' },
	audio: { Icon: AudioLines, ink: 'text-success-ink', tint: 'bg-success/15' },
}
