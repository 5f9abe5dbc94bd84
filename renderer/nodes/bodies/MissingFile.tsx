import { type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { whyNotShown } from './whyMissing'

const TRY_AGAIN_MS = 30_000
const LONGEST_WAIT_MS = 120_000

/**
 * Says why a file can't be shown, once `setMissing` was called. The file is loaded again from time to time, and when
 * the computer is back online. When that succeeds, `why` becomes `undefined`.
 */
export function useMissingFile(url: string, load: () => Promise<unknown>) {
	const [missing, setMissing] = useState<{ url: string; why: string }>()
	const latest = useRef(load)
	latest.current = load
	const isMissing = missing?.url === url
	const note = useCallback(() => void whyNotShown(url).then((why) => setMissing({ url, why })), [url])
	useEffect(() => {
		if (!isMissing) return
		let isShown = true
		let waitMs = TRY_AGAIN_MS
		const tryAgain = async () => {
			const loaded = await latest.current()
			if (!isShown) return
			clearTimeout(timer)
			if (loaded) return setMissing(undefined)
			note()
			waitMs = Math.min(waitMs * 2, LONGEST_WAIT_MS)
			timer = window.setTimeout(tryAgain, waitMs)
		}
		let timer = window.setTimeout(tryAgain, waitMs)
		window.addEventListener('online', tryAgain)
		return () => {
			isShown = false
			clearTimeout(timer)
			window.removeEventListener('online', tryAgain)
		}
	}, [isMissing, note])
	return { why: isMissing ? missing.why : undefined, setMissing: note }
}

interface MissingFileProps {
	icon: ReactNode
	/** The name of the picture, film or sound that is missing. */
	label: string
	why: string
}

/** Shown in place of the file. If there is little room, the reason is only in the tooltip. */
export function MissingFile({ icon, label, why }: MissingFileProps) {
	return (
		<div className="@container size-full rounded-[inherit] border bg-card">
			<div
				role="img"
				aria-label={`${label} · ${why}`}
				data-tooltip={why}
				className="flex size-full flex-col items-center justify-center gap-2 overflow-hidden p-2 text-center text-muted-foreground text-xs [&>svg]:size-6 [&>svg]:shrink-0 [&>svg]:stroke-[1.5]"
			>
				{icon}
				<span className="@min-[120px]:line-clamp-6 hidden max-w-60 break-words">{why}</span>
			</div>
		</div>
	)
}
