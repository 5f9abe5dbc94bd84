/*
 * Shows a read-only table in two parts. The first takes the camera's settings from the shot
 * itself. The second asks for the model that serves each kind of task, so it is the same for every
 * shot.
 */
import type { ReactNode } from 'react'
import type { AiTask, ShotRecord } from '#shared'
import { useAnswer } from '../../core/answers'
import { useLocale } from '../../core/locale'
import { servingModel } from '../../core/servingModel'
import { useFilmTerms } from '../useFilmTerms'

/**
 * Pairs the key of a label with the task it stands for. `as const` keeps the exact strings, which
 * the typed translation keys and `AiTask` rely on; the task also serves as the row's React key.
 */
const ENGINES = [
	['storyboard.textToImage', 'text-to-image'],
	['storyboard.imageToVideo', 'image-to-video'],
	['storyboard.textToVideo', 'text-to-video'],
] as const

/** How a shot is filmed, and the default models for its pictures and films. */
export function ShotParameters({ shot }: { shot: ShotRecord }) {
	const { t } = useLocale()
	const { wordOf } = useFilmTerms()
	return (
		<div className="space-y-3">
			<dl className="space-y-1">
				<Heading>{t('storyboard.cameraHeading')}</Heading>
				<DetailRow label={t('storyboard.shotSize')} value={wordOf(shot.parsed.shotType)} />
				<DetailRow label={t('storyboard.focalLength')} value={shot.lens || '—'} />
				<DetailRow label={t('storyboard.cameraMove')} value={wordOf(shot.parsed.movement)} />
				<DetailRow label={t('storyboard.duration')} value={shot.runtime} />
				<DetailRow label={t('storyboard.currentFrameSeed')} value="—" />
			</dl>
			<dl className="space-y-1">
				<Heading>{t('storyboard.engineHeading')}</Heading>
				{ENGINES.map(([label, task]) => (
					<EngineRow key={task} label={t(label)} task={task} />
				))}
			</dl>
		</div>
	)
}

function EngineRow({ label, task }: { label: string; task: AiTask }) {
	const { t } = useLocale()
	const { data: serving } = useAnswer(servingModel.queryOptions(task))
	// Null and undefined mean different things here. Null is an answer, namely that no model is
	// set up, and shows the words for that. Undefined means that there is no answer yet, and leads
	// to "…" below.
	const model = serving === null ? t('storyboard.notConfigured') : serving?.modelId
	return <DetailRow label={label} value={model ?? '…'} />
}

const Heading = ({ children }: { children: ReactNode }) => (
	<div className="font-medium text-muted-foreground text-xs">{children}</div>
)

/**
 * The value is cut off when it is too long for the row, but it can be selected.
 */
const DetailRow = ({ label, value }: { label: string; value: string }) => (
	<div className="flex justify-between gap-3">
		<dt className="text-muted-foreground">{label}</dt>
		<dd className="min-w-0 select-text truncate font-mono text-xs">{value}</dd>
	</div>
)
