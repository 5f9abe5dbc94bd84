import { VolumeOff } from 'lucide-react'
import { durationsSec } from '../sound/soundFacts'
import { KeepEvents } from './KeepEvents'
import { MissingFile, useMissingFile } from './MissingFile'

/** A sound in a library or upload node, with the browser's own controls. */
export function SoundPlayer({ url, label }: { url: string; label: string }) {
	const isThere = async () => (await durationsSec.load(url, () => true)) !== undefined
	const { why, setMissing } = useMissingFile(url, isThere)
	if (why) return <MissingFile icon={<VolumeOff />} label={label} why={why} />
	return (
		<KeepEvents className="grid h-full place-items-center p-2">
			{/* biome-ignore lint/a11y/useMediaCaption: the user's own sound has none */}
			<audio
				src={url}
				controls
				controlsList="nodownload"
				preload="metadata"
				aria-label={label}
				onError={setMissing}
				className="w-full"
			/>
		</KeepEvents>
	)
}
