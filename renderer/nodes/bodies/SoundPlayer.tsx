import { KeepEvents } from './KeepEvents'

/** A sound that was brought along, with the browser's own controls. */
export const SoundPlayer = ({ url, label }: { url: string; label: string }) => (
	<KeepEvents className="grid h-full place-items-center p-2">
		{/* biome-ignore lint/a11y/useMediaCaption: the user's own sound has none */}
		<audio src={url} controls controlsList="nodownload" preload="metadata" aria-label={label} className="w-full" />
	</KeepEvents>
)
