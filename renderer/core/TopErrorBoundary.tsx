/*
 * Catches errors thrown while the tree below it renders, and puts a plain message with a reload
 * button in its place. React first calls the static method, whose result becomes the state that
 * makes `render` choose the message, and then the catch hook, which logs and reports. Nothing here
 * clears the state again, so the way back is the button, which loads the whole page anew.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react'
import { reportRendererError } from './errorReport'

interface State {
	error?: Error
}

/** Shows the error in place of the whole window. Its texts are hard-coded, because the dictionaries may have failed. */
export class TopErrorBoundary extends Component<{ children: ReactNode }, State> {
	override state: State = {}

	static getDerivedStateFromError(error: unknown): State {
		// Code can throw any value, but `render` needs a `message`: `throw 'x'` becomes an error
		// with the message "x".
		return { error: error instanceof Error ? error : new Error(String(error)) }
	}

	override componentDidCatch(error: Error, { componentStack }: ErrorInfo): void {
		console.error('[top-error-boundary]', error, componentStack)
		// React may give `null` as the component stack, while the report takes a string or
		// `undefined`.
		reportRendererError('boundary', error.message, error.stack ?? componentStack ?? undefined)
	}

	override render(): ReactNode {
		const { error } = this.state
		if (!error) return this.props.children
		return (
			<div className="flex h-screen flex-col items-center justify-center gap-3 bg-background p-6 text-foreground">
				<h1 className="font-semibold text-[16px]">Vellora 遇到错误</h1>
				<p className="max-w-[480px] break-words text-center text-[12px] text-muted-foreground">{error.message}</p>
				<button
					type="button"
					className="h-8 rounded-md border border-input bg-card px-3 hover:bg-accent focus-visible:outline-2 focus-visible:outline-ring"
					onClick={() => location.reload()}
				>
					重新加载
				</button>
			</div>
		)
	}
}
