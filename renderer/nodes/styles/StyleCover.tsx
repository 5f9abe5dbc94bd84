import { useState } from 'react'
import { cn } from '#shared'
import { thumbnailUrl } from '../../core/thumbnailUrl'

interface StyleCoverProps {
	/** Gives a style without a picture its colour. */
	id: string | undefined
	name: string
	url: string | undefined
	/** The width that it is shown in. */
	width: number
	className?: string
}

/** The picture of a style. Without one, a tile with the first two letters of its name. */
export function StyleCover({ id, name, url, width, className }: StyleCoverProps) {
	const [brokenUrl, setBrokenUrl] = useState<string>()
	if (url && url !== brokenUrl) {
		return (
			<img
				src={thumbnailUrl(url, width)}
				alt=""
				draggable={false}
				loading="lazy"
				decoding="async"
				referrerPolicy="no-referrer"
				onError={() => setBrokenUrl(url)}
				className={cn('size-full bg-muted object-cover', className)}
			/>
		)
	}
	return (
		<span
			aria-hidden
			className={cn('grid size-full place-items-center font-semibold text-white text-xl', className)}
			style={{ background: id ? gradientOf(id) : 'hsl(0 0% 22%)' }}
		>
			{[...name].slice(0, 2)}
		</span>
	)
}

function gradientOf(id: string): string {
	const hue = hueOfId(id)
	return `linear-gradient(135deg, hsl(${hue} 55% 42%), hsl(${(hue + 40) % 360} 55% 32%))`
}

/** Computes the hue from the id, so that a style has the same colour everywhere. */
function hueOfId(id: string): number {
	let hue = 0
	for (let index = 0; index < id.length; index++) hue = (hue * 31 + id.charCodeAt(index)) % 360
	return hue
}
