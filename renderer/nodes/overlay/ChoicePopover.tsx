import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button, type ButtonProps, Popover, PopoverContent, PopoverTrigger } from '../../ui'

interface ChoicePopoverProps {
	icon: ReactNode
	/** What is chosen, in short. */
	label: string
	/** The look of the button. The default suits the prompt bar. */
	look?: ButtonProps['look']
	/** Moves the focus back to the prompt. */
	onDone?(): void
	/** Such as `ChoiceSection`s. */
	children: ReactNode
}

/** A button with a popover for choices about the next output. */
export const ChoicePopover = ({ icon, label, look = 'quiet', onDone, children }: ChoicePopoverProps) => (
	<Popover>
		<PopoverTrigger>
			<Button look={look}>
				{icon}
				{label}
				<ChevronDown className="size-3.5!" />
			</Button>
		</PopoverTrigger>
		<PopoverContent
			side="top"
			onEscapeKeyDown={onDone && (() => requestAnimationFrame(onDone))}
			className="grid w-84 grid-cols-1 gap-3.5"
		>
			{children}
		</PopoverContent>
	</Popover>
)

interface ChoiceSectionProps<Value> {
	title: string
	values: readonly Value[]
	current: Value | undefined
	show(value: Value): ReactNode
	onPick(value: Value): void
}

export const ChoiceSection = <Value,>({ title, values, current, show, onPick }: ChoiceSectionProps<Value>) => (
	<fieldset className="grid gap-1.5">
		<legend className="pb-1.5 text-muted-foreground text-xs">{title}</legend>
		<div className="flex flex-wrap gap-1">
			{values.map((value) => (
				<Button
					key={JSON.stringify(value)}
					aria-pressed={value === current}
					onClick={() => onPick(value)}
					className="min-w-12 px-2 aria-pressed:border-primary aria-pressed:bg-primary/15"
				>
					{show(value)}
				</Button>
			))}
		</div>
	</fieldset>
)
