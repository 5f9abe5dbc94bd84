/*
 * Renders the playground's editor and saves its draft as a plugin, on a click or after a pause in
 * typing. The draft and the status live in the usePlayground store: inputs write to it,
 * savePlayground reads from it and reports back through the status, which StatusLine shows. Only
 * the switch and the picked template are state of the component.
 */
import { useEffect, useState } from 'react'
import { cn } from '#shared'
import { translateReason, useLocale } from '../../core/locale'
import { Button, Input, Select, Spinner, Switch, TextArea } from '../../ui'
import type { ManagerTabProps } from '../manager/managerTabs'
import { showManagerTab } from '../manager/managerView'
import { hasChanged, type PlaygroundStatus, savePlayground, usePlayground } from './playground'
import { PLAYGROUND_TEMPLATES } from './templates'

const RELOAD_DELAY_MS = 600

const NO_TEMPLATE = ''

/**
 * Pairs of a call and the text key that explains it. With undefined, the call is listed alone.
 */
const REFERENCE = [
	['api.onUnload(fn)', 'playground.api.onUnload'],
	['api.getPluginState(key?)', 'playground.api.getPluginState'],
	['api.setPluginState(key, val)', 'playground.api.setPluginState'],
	['api.hotReload(id?)', 'playground.api.hotReload'],
	['api.getNodes() / api.getEdges()', 'playground.api.getNodes'],
	['api.addNode(data) / api.updateNode(id, patch)', undefined],
	["api.executeAutoLayout('grid'|'tree')", undefined],
	["api.notify(message, 'success'|'error')", undefined],
] as const

/** Where the user writes a small plugin. It can be loaded again by itself after each change. */
export function HotPlayground({ isShown }: ManagerTabProps) {
	const { t, locale } = useLocale()
	const { name, code, status } = usePlayground()
	const [reloadsItself, setReloadsItself] = useState(true)
	const [template, setTemplate] = useState(NO_TEMPLATE)

	// biome-ignore lint/correctness/useExhaustiveDependencies: each change of what is written begins the wait anew
	useEffect(() => {
		// A visited tab stays mounted, so without isShown the draft could be saved while another
		// tab is open. Showing the tab again starts a new wait.
		if (!isShown || !reloadsItself) return
		// hasChanged is asked when the time is up, not when the wait begins, so a draft saved by
		// hand or typed back meanwhile isn't run again. With keystrokes at 0 and 400 ms, the only
		// save comes at 1000 ms.
		const timer = setTimeout(() => hasChanged() && void savePlayground({ byItself: true }), RELOAD_DELAY_MS)
		return () => clearTimeout(timer)
	}, [isShown, reloadsItself, name, code])

	// Overwrites the code in the draft, which also starts the wait for an automatic reload. A
	// value that belongs to no template leaves the code as it is.
	const pickTemplate = (picked: string) => {
		setTemplate(picked)
		const code = PLAYGROUND_TEMPLATES.find(({ name }) => name === picked)?.code(locale)
		if (code !== undefined) usePlayground.setState({ code })
	}
	const keep = async () => {
		// Stays here if the save fails or newer code takes its place, so that the status remains
		// in view.
		if (await savePlayground({ keep: true })) showManagerTab('plugins')
	}
	return (
		<div className="grid gap-3">
			<div className="flex flex-wrap items-center gap-2">
				<Input
					value={name}
					placeholder={t('playground.name')}
					aria-label={t('playground.name')}
					onChange={(event) => usePlayground.setState({ name: event.target.value })}
					className="min-w-44 flex-1"
				/>
				<Select
					label={t('playground.template')}
					value={template}
					options={[
						{ value: NO_TEMPLATE, label: t('playground.template') },
						...PLAYGROUND_TEMPLATES.map(({ name }) => ({ value: name, label: t(name) })),
					]}
					onChange={pickTemplate}
					className="min-w-54 flex-1"
				/>
				{/* biome-ignore lint/a11y/noLabelWithoutControl: the switch is its control */}
				<label data-tooltip={t('playground.auto.tooltip')} className="flex items-center gap-2 px-1">
					<Switch checked={reloadsItself} onChange={setReloadsItself} />
					{t(reloadsItself ? 'playground.auto.on' : 'playground.auto.off')}
				</label>
				<Button onClick={() => void savePlayground()}>{t('playground.reload')}</Button>
				<Button look="primary" data-tooltip={t('playground.save.tooltip')} onClick={() => void keep()}>
					{t('playground.save')}
				</Button>
			</div>
			<StatusLine status={status} />
			<div className="relative">
				<TextArea
					value={code}
					rows={8}
					aria-label={t('playground.code')}
					onChange={(event) => usePlayground.setState({ code: event.target.value })}
					className="block min-h-[calc(8lh+2.25rem)] pb-7 font-mono text-sm"
				/>
				<span className="pointer-events-none absolute right-3 bottom-2 text-muted-foreground text-xs">
					{t('playground.syntax')}
				</span>
			</div>
			<section className="surface-card grid gap-2 rounded-lg p-3.5">
				<h2 className="font-medium text-xs">{t('playground.api')}</h2>
				<ul className="grid gap-x-6 gap-y-1 text-muted-foreground text-xs sm:grid-cols-2">
					{REFERENCE.map(([call, what]) => (
						<li key={call} className="select-text">
							• <code className="font-mono">{call}</code>
							{what && ` : ${t(what)}`}
						</li>
					))}
				</ul>
			</section>
		</div>
	)
}

function StatusLine({ status }: { status: PlaygroundStatus }) {
	const { t, locale } = useLocale()
	// The error is translated at each render, so it follows a change of language. Only idle and
	// running reach the last line, where the state itself completes the text key.
	const text = () => {
		if (status.is === 'success') return t('playground.status.success', { ms: status.durationMs })
		if (status.is === 'error') return t('playground.status.error', { error: translateReason(status.message, locale) })
		return t(`playground.status.${status.is}`)
	}
	return (
		<div
			role={status.is === 'error' ? 'alert' : 'status'}
			className={cn(
				'flex select-text items-start gap-2 rounded-md bg-secondary px-2.5 py-2 text-sm',
				status.is === 'success' && 'bg-success/12 text-success-ink',
				status.is === 'error' && 'bg-destructive/12 text-destructive-ink',
			)}
		>
			{status.is === 'running' && <Spinner />}
			<span className="min-w-0 flex-1 break-words">{text()}</span>
			{'at' in status && (
				<time className="shrink-0 tabular-nums opacity-80">{new Date(status.at).toLocaleTimeString(locale)}</time>
			)}
		</div>
	)
}
