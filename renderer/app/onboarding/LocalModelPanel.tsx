import { useEffect, useState } from 'react'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, Card, ErrorLine, Spinner } from '../../ui'
import { ScreenText } from './WelcomeScreen'

type Trial = { stage: 'probing' | 'absent' | 'ready' | 'running' | 'failed' } | { stage: 'done'; text: string }

const PROMPT = '用一句话介绍你自己。'

/** One answer from a model on this computer, without any key. */
export function LocalModelPanel() {
	const { t } = useLocale()
	const [models, setModels] = useState<string[]>([])
	const [trial, setTrial] = useState<Trial>({ stage: 'probing' })

	useEffect(() => {
		let isMounted = true
		ipcClient.onboarding.probeOllama
			.invoke()
			.catch(() => ({ present: false, models: [] }))
			.then((found) => {
				if (!isMounted) return
				setModels(found.models)
				setTrial({ stage: found.present ? 'ready' : 'absent' })
			})
		return () => {
			isMounted = false
		}
	}, [])

	if (trial.stage === 'probing') {
		return (
			<ScreenText>
				<Spinner className="inline" /> …
			</ScreenText>
		)
	}
	if (trial.stage === 'absent') return <ScreenText>{t('onboarding.guide.ollama.none')}</ScreenText>

	const [model] = models
	const isRunning = trial.stage === 'running'
	const run = () => {
		if (!model) return
		setTrial({ stage: 'running' })
		ipcClient.onboarding.tryOllamaGeneration.invoke({ model, prompt: PROMPT }).then(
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
