import { useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, Card, ErrorLine, Spinner } from '../../ui'
import { useLocalModels } from './useLocalModels'
import { ScreenText } from './WelcomeScreen'

type Trial = { stage: 'ready' | 'running' | 'failed' } | { stage: 'done'; text: string }

/** One answer from a model on this computer, without any key. */
export function LocalModelPanel() {
	const { t } = useLocale()
	const { data: found, isPending } = useLocalModels()
	const [trial, setTrial] = useState<Trial>({ stage: 'ready' })

	if (isPending) {
		return (
			<ScreenText>
				<Spinner className="inline" /> …
			</ScreenText>
		)
	}
	if (!found?.present) return <ScreenText>{t('onboarding.guide.ollama.none')}</ScreenText>

	const [model] = found.models
	const isRunning = trial.stage === 'running'
	const run = () => {
		if (!model) return
		setTrial({ stage: 'running' })
		ipcClient.onboarding.tryOllamaGeneration.invoke({ model, prompt: t('onboarding.guide.ollama.prompt') }).then(
			({ text }) => setTrial({ stage: 'done', text }),
			() => setTrial({ stage: 'failed' }),
		)
	}
	return (
		<>
			<ScreenText>{t('onboarding.guide.ollama.body')}</ScreenText>
			<Button look="primary" size="lg" busy={isRunning} disabled={trial.stage === 'done' || !model} onClick={run}>
				{isRunning ? t('onboarding.guide.ollama.running') : t('onboarding.guide.ollama.run')}
			</Button>
			{trial.stage === 'failed' && <ErrorLine boxed>{t('onboarding.guide.ollama.failed')}</ErrorLine>}
			{trial.stage === 'done' && (
				<Card className="grid select-text gap-1 p-3">
					<span className="text-muted-foreground text-xs">{t('onboarding.guide.ollama.done')}</span>
					{trial.text}
				</Card>
			)}
		</>
	)
}
