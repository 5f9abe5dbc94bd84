import { useEffect, useRef } from 'react'
import { Button } from '../../ui'

interface LoadMoreProps {
	/** Also loads as soon as it comes into sight. */
	isAutomatic: boolean
	busy: boolean
	label: string
	onLoad(): void
}

/**
 * Needs another `key` for each page. Otherwise a button that is still in view after a page wouldn't load the next one.
 */
export function LoadMore({ isAutomatic, busy, label, onLoad }: LoadMoreProps) {
	const place = useRef<HTMLDivElement>(null)
	const latest = useRef(onLoad)
	latest.current = onLoad
	useEffect(() => {
		if (!isAutomatic || !place.current) return
		const observer = new IntersectionObserver((entries) => {
			if (entries.some(({ isIntersecting }) => isIntersecting)) latest.current()
		})
		observer.observe(place.current)
		return () => observer.disconnect()
	}, [isAutomatic])
	return (
		<div ref={place} className="flex justify-center pt-4">
			<Button busy={busy} onClick={onLoad}>
				{label}
			</Button>
		</div>
	)
}
