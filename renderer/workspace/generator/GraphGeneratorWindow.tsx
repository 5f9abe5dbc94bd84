/*
 * Takes a description from the user, has a model turn it into canvas operations and puts the
 * result on the shared board. The operations are first checked by `planOps`, and only an accepted
 * plan reaches `placePlan` inside `change`. Then the window closes and the canvas shows the new
 * nodes. `useAction` wraps the whole run, so its error and running state drive the failure line
 * and the button.
 */
import { type FormEvent, useState } from 'react'
import { errorText } from '#shared'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { useAction } from '../../core/useAction'
import { closeAndShow, closeRoleWindow } from '../../frame/windows/closeRoleWindow'
import { FailureLine } from '../../frame/windows/FailureLine'
import { ToolWindow } from '../../frame/windows/ToolWindow'
import { useSharedBoard } from '../../frame/windows/useSharedBoard'
import { Button, Field, TextArea } from '../../ui'
import { placePlan } from './placePlan'

/**
 * The numbers complete translation keys: 2 stands for 'aiGenerator.preset.2', whose text is both
 * the label of the button and what a click puts into the field.
 */
const PRESETS = [1, 2, 3, 4] as const

/** Has a text model turn the user's text into a list of shots, and puts nodes for them on the canvas. */
export function GraphGeneratorWindow() {
	const { t } = useLocale()
	const { change } = useSharedBoard()
	const [prompt, setPrompt] = useState('')

	const makePlan = async (brief: string) => {
		const { ops } = await ipcClient.ai.generateGraph.invoke({ prompt: brief })
		const plan = await ipcClient.canvas.planOps.invoke({ ops })
		// Thrown before `change` is called, so a rejected plan leaves the board untouched. All its
		// messages appear together in one line.
		if (!plan.ok) throw new Error(plan.errors.map(({ message }) => message).join('；'))
		// `change` expects a function that returns the board, so the ids of the new nodes have to
		// leave it through this variable. They are read after `change` has finished.
		let addedIds: string[] = []
		await change((board) => {
			const placed = placePlan(board, plan.ops)
			addedIds = placed.addedIds
			return placed.board
		})
		await closeAndShow(...addedIds)
	}
	const generate = useAction((brief: string) =>
		makePlan(brief).catch((failure) => {
			// A failure may carry no text. It then gets a general message, because an empty one
			// would show the user nothing.
			throw new Error(errorText(failure) || t('aiGenerator.error.fallback'))
		}),
	)
	const submit = (event: FormEvent) => {
		event.preventDefault()
		const brief = prompt.trim()
		// Enter in the text field also submits, so a second run is prevented here and not just by
		// the look of the button. The `required` field accepts spaces, which is why the trimmed
		// text is checked too.
		if (brief && !generate.isRunning) generate.run(brief)
	}
	return (
		<ToolWindow title={t('aiGenerator.title')} subtitle={t('aiGenerator.subtitle')}>
			<form onSubmit={submit} className="mx-auto grid max-w-160 gap-5">
				<Field label={t('aiGenerator.label')}>
					<TextArea
						autoFocus
						required
						value={prompt}
						placeholder={t('aiGenerator.placeholder')}
						className="min-h-20"
						onChange={(event) => setPrompt(event.target.value)}
						onKeyDown={(event) => {
							// Shift+Enter makes a new line as usual. While an input method is
							// composing, Enter confirms the suggested characters and must not send
							// half a text.
							if (event.key !== 'Enter' || event.shiftKey || event.nativeEvent.isComposing) return
							event.preventDefault()
							// `requestSubmit` goes through the browser's check of the required
							// field and the form's `onSubmit`; `submit` would skip both.
							event.currentTarget.form?.requestSubmit()
						}}
					/>
				</Field>
				<section className="grid gap-2">
					<h2 className="font-medium">{t('aiGenerator.preset.label')}</h2>
					<div className="grid gap-2 sm:grid-cols-2">
						{PRESETS.map((number) => (
							<button
								key={number}
								type="button"
								onClick={() => setPrompt(t(`aiGenerator.preset.${number}`))}
								className="surface-card text-pretty rounded-lg px-3.5 py-2.5 text-left text-muted-foreground transition hover:bg-accent hover:text-accent-foreground"
							>
								{t(`aiGenerator.preset.${number}`)}
							</button>
						))}
					</div>
				</section>
				{generate.error && <FailureLine boxed>{generate.error}</FailureLine>}
				<div className="flex justify-end gap-2">
					<Button onClick={closeRoleWindow}>{t('aiGenerator.cancel')}</Button>
					<Button type="submit" look="primary" busy={generate.isRunning}>
						{t(generate.isRunning ? 'aiGenerator.generating' : 'aiGenerator.generate')}
					</Button>
				</div>
			</form>
		</ToolWindow>
	)
}
