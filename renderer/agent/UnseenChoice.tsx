import { type RefObject, useEffect, useState } from 'react'
import { useLocale } from '../core/locale'
import { ShowButton } from './ShowButton'
import { useAgent, waits } from './useAgent'

/** Leads back to what waits for an answer, once a long text has pushed it out of sight. */
export function UnseenChoice({ scroller }: { scroller: RefObject<HTMLElement | null> }) {
	const { t } = useLocale()
	const id = useAgent(({ entries }) => entries.findLast(waits)?.id)
	const sought = useAgent((agent) => agent.soughtItem)
	const [isUnseen, setUnseen] = useState(false)
	// biome-ignore lint/correctness/useExhaustiveDependencies: an old card is only drawn once it is sought
	useEffect(() => {
		const card = id && scroller.current?.querySelector(`[data-choice="${id}"]`)
		setUnseen(!card)
		if (!card) return
		const sight = new IntersectionObserver((changes) => setUnseen(changes.at(-1)?.isIntersecting === false))
		sight.observe(card)
		return () => sight.disconnect()
	}, [id, scroller, sought])
	if (!id || !isUnseen) return null
	return (
		<div className="flex items-center justify-between gap-2 border-t py-1.5 pr-2 pl-3">
			{t('agent.waits')}
			<ShowButton onClick={() => useAgent.setState({ soughtItem: { id } })} />
		</div>
	)
}
