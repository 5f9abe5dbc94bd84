/*
 * Shows a provider's models in one scrolling list: first the editable rows of those it has, then
 * the known ids that it lacks, each with a button to add it. Models that the known list doesn't
 * contain are named again in a fold below, and `AddModelLine` takes ids by hand. Both ways of
 * adding go through `changeModels`, and the changed `models` prop then moves an id from the
 * suggestions to the rows.
 */
import { Plus } from 'lucide-react'
import { type UIEvent, useMemo, useState } from 'react'
import { guessModelCapabilities } from '#vendors'
import { useLocale } from '../../core/locale'
import { IconButton } from '../../ui'
import { knownModelIds, orderModelSuggestions, type ProviderEntry } from '../catalog'
import { AddModelLine } from './AddModelLine'
import { ModelRow } from './ModelRow'
import { changeModels } from './providerList'
import { newModel } from './useVendorQuestions'

const DRAWN_AT_ONCE = 30

/** How much of a long list is drawn: as far as it has been scrolled, and a little further. */
function useDrawnLength(length: number) {
	const [drawn, setDrawn] = useState(DRAWN_AT_ONCE)
	const onScroll = ({ currentTarget: { scrollHeight, scrollTop, clientHeight } }: UIEvent) => {
		// True once less than two visible heights remain below the view. With a height of 400 and
		// a content of 2000, that is from a `scrollTop` of 801. Drawing ahead like this keeps the
		// user from running into the end of the drawn part.
		const isNearEnd = scrollHeight - scrollTop < 3 * clientHeight
		// `drawn` may pass `length`, which is harmless because `slice` stops at the end of the
		// array.
		if (isNearEnd && drawn < length) setDrawn(drawn + DRAWN_AT_ONCE)
	}
	return { drawn, onScroll }
}

interface ModelListEditorProps {
	provider: ProviderEntry
	/** The settings were opened for the user to change the models. */
	isCalled?: boolean
}

/** The provider's models with what they can do, and those that it is known to offer besides. */
export function ModelListEditor({ provider: { id, models }, isCalled }: ModelListEditorProps) {
	const { t } = useLocale()
	const { missing, older } = useMemo(() => {
		const known = knownModelIds(id).sort(orderModelSuggestions)
		const own = new Set(models.map((model) => model.id.toLowerCase()))
		// Both comparisons use lower-case ids, so a difference in case alone makes a model neither
		// missing nor older. With no known ids at all, `older` stays empty, because otherwise
		// every model would be listed there.
		const current = new Set(known.map((modelId) => modelId.toLowerCase()))
		return {
			missing: known.filter((modelId) => !own.has(modelId.toLowerCase())),
			older: known.length > 0 ? models.filter((model) => !current.has(model.id.toLowerCase())) : [],
		}
	}, [id, models])

	// The two parts share one count, and the provider's own models use it up first. With 25 models
	// and 30 drawn, 5 suggestions follow. With 40 models the difference is -10, which has to be
	// raised to 0, since `slice` would count a negative end from the back.
	const { drawn, onScroll } = useDrawnLength(models.length + missing.length)

	const add = (modelId: string) =>
		changeModels(id, (models) => [...models, newModel({ id: modelId, caps: guessModelCapabilities(modelId) })])

	return (
		<section className="grid gap-2">
			<h3 className="font-medium">{t('provider.model.list.title', { count: models.length })}</h3>
			{models.length + missing.length > 0 && (
				<div onScroll={onScroll} className="grid max-h-[420px] gap-1.5 overflow-y-auto rounded-lg border p-1.5">
					{models.slice(0, drawn).map((model) => (
						<ModelRow key={model.id} providerId={id} model={model} />
					))}
					{missing.slice(0, Math.max(0, drawn - models.length)).map((modelId) => (
						<div
							key={modelId}
							className="flex h-8 items-center justify-between gap-2 rounded-md border border-dashed pr-1 pl-2.5 text-muted-foreground"
						>
							<span className="truncate font-mono text-xs">{modelId}</span>
							<IconButton
								size="sm"
								label={t('provider.model.suggested.addOne', { id: modelId })}
								onClick={() => add(modelId)}
							>
								<Plus />
							</IconButton>
						</div>
					))}
				</div>
			)}
			{older.length > 0 && (
				<details className="text-muted-foreground">
					<summary className="w-fit cursor-default text-xs">
						{t('provider.model.list.older', { count: older.length })}
					</summary>
					<div className="mt-1.5 flex flex-wrap gap-1.5">
						{older.map((model) => (
							<code key={model.id} className="select-text rounded-sm bg-muted px-1.5 py-0.5 text-xs">
								{model.id}
							</code>
						))}
					</div>
				</details>
			)}
			<AddModelLine providerId={id} models={models} isCalled={isCalled} />
		</section>
	)
}
