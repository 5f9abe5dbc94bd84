import { type RefObject, useEffect, useState } from 'react'
import { useLocale } from '../core/locale'
import { findAnswerButtons } from './ChoiceCard'
import { ShowButton } from './ShowButton'
import { useAgent, waits } from './useAgent'

/** The part of the buttons that has to be visible. Not all of it, because their edges may lie between two pixels. */
const NEARLY_WHOLE = 0.9

/** Leads to a question of the agent while the buttons that answer it are out of view. */
export function UnseenChoice({ scroller }: { scroller: RefObject<HTMLElement | null> }) {
	const { t } = useLocale()
	const id = useAgent(({ entries }) => entries.findLast(waits)?.id)
	const sought = useAgent((agent) => agent.soughtItem)
	const [isUnseen, setUnseen] = useState(false)
	// Scrolls to the buttons, because a long card would show only its beginning.
	useEffect(() => {
		if (sought) findAnswerButtons(sought.id, scroller.current)?.scrollIntoView({ block: 'nearest' })
	}, [sought, scroller])
	// biome-ignore lint/correctness/useExhaustiveDependencies: an old card may not be drawn before it is sought
	useEffect(() => {
		const answers = id && findAnswerButtons(id, scroller.current)
		setUnseen(!answers)
		if (!answers) return
		const follow = (changes: IntersectionObserverEntry[]) => setUnseen(changes.at(-1)?.isIntersecting === false)
		const sight = new IntersectionObserver(follow, { threshold: NEARLY_WHOLE })
		sight.observe(answers)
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
