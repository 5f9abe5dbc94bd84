/*
 * Runs a fixed prompt on the first local model found and hands the text to the parent. The parent
 * owns the answer and passes it back as a prop, while the panel itself keeps only the progress of
 * the trial.
 */
import { useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, Card, ErrorLine, Spinner } from '../../ui'
import { useLocalModels } from './useLocalModels'
import { ScreenText } from './WelcomeScreen'

interface LocalModelPanelProps {
	/** What the model has said. */
	answer?: string
	/**
	 * Called once per successful trial, and not at all when the trial fails.
	 */
	onAnswer(text: string): void
}

/** Lets the user try a model on this computer, which needs no key. */
export function LocalModelPanel({ answer, onAnswer }: LocalModelPanelProps) {
	const { t } = useLocale()
	const { data: found, isPending } = useLocalModels()
	// Undefined both before a trial and after a success; `answer` tells these two apart.
	const [trial, setTrial] = useState<'running' | 'failed'>()

	if (isPending) {
		return (
			<ScreenText>
				<Spinner className="inline" /> …
			</ScreenText>
		)
	}
	// Also covers a failed lookup, where there is no data.
	if (!found?.present) return <ScreenText>{t('onboarding.guide.ollama.none')}</ScreenText>

	// The list may be empty, in which case `model` is undefined and the button stays disabled.
	const [model] = found.models
	const isRunning = trial === 'running'
	const run = () => {
		if (!model) return
		// Replaces "failed" too, so the old error disappears on a retry.
		setTrial('running')
		ipcClient.onboarding.tryOllamaGeneration.invoke({ model, prompt: t('onboarding.guide.ollama.prompt') }).then(
			({ text }) => {
				setTrial(undefined)
				onAnswer(text)
			},
			() => setTrial('failed'),
		)
	}
	// Comparing `answer` with undefined makes an empty reply count as an answer: the card appears
	// and the button stays off.
	return (
		<>
			<ScreenText>{t('onboarding.guide.ollama.body')}</ScreenText>
			<Button look="primary" size="lg" busy={isRunning} disabled={answer !== undefined || !model} onClick={run}>
				{isRunning ? t('onboarding.guide.ollama.running') : t('onboarding.guide.ollama.run')}
			</Button>
			{trial === 'failed' && <ErrorLine boxed>{t('onboarding.guide.ollama.failed')}</ErrorLine>}
			{answer !== undefined && (
				<Card className="grid select-text gap-1 p-3">
					<span className="text-muted-foreground text-xs">{t('onboarding.guide.ollama.done')}</span>
					{answer}
				</Card>
			)}
		</>
	)
}
