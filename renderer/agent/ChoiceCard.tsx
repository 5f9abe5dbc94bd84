import { type ComponentProps, type PropsWithChildren, useEffect, useRef } from 'react'
import { cn } from '#shared'
import { ignoreSecondClick } from '../ui'
import { useAgent } from './useAgent'

/** Finds the buttons of a card in its chat. */
export const findAnswerButtons = (id: string, chat: HTMLElement | null): Element | null | undefined =>
	chat?.querySelector(`[data-choice="${id}"] [data-answers]`)

export const Answers = ({ children }: PropsWithChildren) => (
	<div data-answers className="flex flex-wrap gap-1.5">
		{children}
	</div>
)

/** A card of the chat that asks the user something. It takes the focus when the user is led to it (`soughtItem`). */
export function ChoiceCard({ id, className, ...rest }: ComponentProps<'section'> & { id: string }) {
	const card = useRef<HTMLElement>(null)
	const sought = useAgent(({ soughtItem }) => (soughtItem?.id === id ? soughtItem : undefined))
	useEffect(() => {
		if (!sought) return
		card.current?.focus()
		// Closing the panel clears `soughtItem`, so that the card doesn't take the focus when the panel is next opened.
		return () => useAgent.setState(({ soughtItem }) => (soughtItem === sought ? { soughtItem: undefined } : {}))
	}, [sought])
	return (
		<section
			ref={card}
			data-choice={id}
			tabIndex={-1}
			onClickCapture={ignoreSecondClick}
			className={cn(
				'grid gap-2 rounded-xl border p-3 outline-none',
				sought && 'focus:outline-2 focus:outline-focus',
				className,
			)}
			{...rest}
		/>
	)
}
