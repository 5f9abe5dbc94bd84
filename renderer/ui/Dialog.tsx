/*
 * Wraps the Radix dialog parts in the app's look and adds rules for focus and dismissal. Dialog
 * holds the open state, and DialogContent inside it draws the backdrop and the panel in a portal.
 * On opening, the content notes where the focus was, and on closing it runs the noted way back.
 * Escape and presses outside pass through filters here before Radix closes the dialog.
 */
import { X } from 'lucide-react'
import { Dialog as Primitive } from 'radix-ui'
import { type ComponentProps, useRef } from 'react'
import { cn } from '#shared'
import { useLocale } from '../core/locale'
import { keepPlace } from './keepPlace'

export const Dialog = Primitive.Root
/**
 * With `asChild` the single child becomes the button itself, so it has to accept the props and the
 * ref it is given.
 */
export const DialogClose = (props: ComponentProps<typeof Primitive.Close>) => <Primitive.Close asChild {...props} />
export const DialogTrigger = (props: ComponentProps<typeof Primitive.Trigger>) => (
	<Primitive.Trigger asChild {...props} />
)

/** The backdrop of the topmost dialog. It also covers the dialogs below, whose own backdrops are hidden. */
export const overlayClass =
	'dialog-ground fixed inset-0 z-50 bg-black/20 backdrop-blur-[7px] data-[state=closed]:animate-fade-out data-[state=open]:animate-fade-in dark:bg-black/50 has-[~.dialog-ground[data-state=open]]:invisible'
export const dialogClass =
	'fixed top-1/2 left-1/2 z-50 flex max-h-[calc(100%-2rem)] w-full max-w-[calc(100%-2rem)] -translate-1/2 flex-col gap-4 overflow-y-auto rounded-2xl border border-border bg-popover p-5 text-popover-foreground shadow-lg outline-none data-[state=closed]:animate-vanish data-[state=open]:animate-appear sm:max-w-lg'

export interface DialogContentProps extends ComponentProps<typeof Primitive.Content> {
	showCloseButton?: boolean
}

type AutoFocus = ComponentProps<typeof Primitive.Content>['onOpenAutoFocus']

/** Gives the focus back when a dialog closes, unless another element has it by then. Works without a DialogTrigger. */
export function useFocusReturn(onOpenAutoFocus?: AutoFocus) {
	const goBack = useRef<() => void>(undefined)
	return {
		onOpenAutoFocus: (event: Event) => {
			// Radix calls this before it moves the focus into the dialog, so the element used
			// until now still has it.
			goBack.current = keepPlace()
			onOpenAutoFocus?.(event)
		},
		onCloseAutoFocus: (event: Event) => {
			// Stops Radix from focusing the trigger itself, so that only the noted function
			// decides where the focus goes.
			event.preventDefault()
			goBack.current?.()
		},
	}
}

/** Put a DialogTitle inside: it names the dialog. */
export function DialogContent({ showCloseButton = true, className, children, ...rest }: DialogContentProps) {
	const { t } = useLocale()
	// Spread after `rest`, so these two handlers replace the caller's. The opening one still runs,
	// because it is passed in here.
	const focusReturn = useFocusReturn(rest.onOpenAutoFocus)
	return (
		<Primitive.Portal data-slot="dialog-portal">
			<Primitive.Overlay className={overlayClass} />
			<Primitive.Content
				data-slot="dialog-content"
				{...rest}
				{...focusReturn}
				onEscapeKeyDown={(event) => {
					// This Escape only closes something inside the dialog, or cancels the composing of an input method.
					if (event.isComposing || (event.target as Element).closest('[data-takes-escape]')) event.preventDefault()
					rest.onEscapeKeyDown?.(event)
				}}
				onInteractOutside={(event) => {
					// A toast lies outside the dialog, and using one must not close it.
					if ((event.target as Element).closest('[data-toast]')) event.preventDefault()
					rest.onInteractOutside?.(event)
				}}
				className={cn(dialogClass, className)}
			>
				{children}
				{showCloseButton && (
					<Primitive.Close
						data-slot="dialog-close"
						className="absolute top-3.5 right-3.5 inline-flex size-[30px] items-center justify-center rounded-md text-muted-foreground transition hover:bg-accent hover:text-accent-foreground"
					>
						<X aria-hidden />
						<span className="sr-only">{t('common.close')}</span>
					</Primitive.Close>
				)}
			</Primitive.Content>
		</Primitive.Portal>
	)
}

/**
 * The right padding keeps a long title clear of the close button: with a 16px root, the button
 * reaches 44px in from the right and the text ends at 52px.
 */
export const titleClass = 'pr-8 font-semibold text-lg tracking-tight'

export const DialogTitle = ({ className, ...rest }: ComponentProps<typeof Primitive.Title>) => (
	<Primitive.Title {...rest} className={cn(titleClass, className)} />
)

export const DialogDescription = ({ className, ...rest }: ComponentProps<typeof Primitive.Description>) => (
	<Primitive.Description {...rest} className={cn('text-muted-foreground text-sm', className)} />
)

/** The buttons: the primary one last. */
export const DialogFooter = ({ className, ...rest }: ComponentProps<'div'>) => (
	<div {...rest} className={cn('mt-1 flex flex-wrap justify-end gap-2', className)} />
)
