import { Plus, Search } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { useLocale } from '../../core/locale'
import { useWebAccounts } from '../../frame/webAccounts'
import { askedTab } from '../../frame/windows/openSettings'
import type { ProviderField } from '../../frame/windows/openWindow'
import { Button, Card, Chip, ErrorLine, Input, Tab, TabList, Tabs } from '../../ui'
import { SettingsPage } from '../../ui/SettingsPage'
import type { ProviderEntry } from '../catalog'
import { AddCustomProviderDialog } from './AddCustomProviderDialog'
import { findNamed, matchesProviderSearch, PROVIDER_FILTERS, sortProviders, usesWebAccount } from './findProviders'
import { ProviderCard } from './ProviderCard'
import { useProviders } from './providerList'

/** A copy of the set without the value, or with it if the set didn't have it. */
const toggled = (values: ReadonlySet<string>, value: string): ReadonlySet<string> => {
	const next = new Set(values)
	if (!next.delete(value)) next.add(value)
	return next
}

export function ProvidersPanel() {
	const { t } = useLocale()
	const { providers, error } = useProviders()
	const accounts = useWebAccounts()?.accounts
	const [tab, setTab] = useState<'byok' | 'subscription'>(askedTab() === 'web_accounts' ? 'subscription' : 'byok')
	const [typed, setTyped] = useState('')
	const [filters, setFilters] = useState<ReadonlySet<string>>(new Set())
	const [openIds, setOpenIds] = useState<ReadonlySet<string>>(new Set())
	const [isAdding, setAdding] = useState(false)
	const [call, setCall] = useState(readCall)
	if (call && !call.id && providers.length > 0) {
		const called = findNamed(providers, call.provider)
		setCall(called && { ...call, id: called.id })
		if (called) {
			setTab(usesWebAccount(called) ? 'subscription' : 'byok')
			setOpenIds(new Set([called.id]))
		}
	}

	const query = useDeferredValue(typed.trim().toLowerCase())
	const ordered = useSteadyOrder(providers)
	// Only updated when the search or a filter changes. Otherwise a card could vanish while the user fills it in.
	// biome-ignore lint/correctness/useExhaustiveDependencies: a change of `ordered` must not hide any card
	const hiddenIds = useMemo(() => {
		const chosen = PROVIDER_FILTERS.filter(({ value }) => filters.has(value))
		const fits = (provider: ProviderEntry) =>
			chosen.every((filter) => filter.fits(provider)) && (query === '' || matchesProviderSearch(provider, query))
		return new Set(ordered.filter((provider) => !fits(provider)).map(({ id }) => id))
	}, [filters, query])
	const shown = useMemo(
		() => ordered.filter((entry) => !hiddenIds.has(entry.id) && usesWebAccount(entry) === (tab === 'subscription')),
		[ordered, hiddenIds, tab],
	)

	return (
		<SettingsPage title={t('provider.title')} note={t(tab === 'byok' ? 'provider.note' : 'provider.subscription.note')}>
			<div className="grid gap-3">
				{error && <ErrorLine boxed>{error}</ErrorLine>}
				<Tabs value={tab} onChange={setTab}>
					<TabList>
						<Tab value="byok">{t('provider.tab.byok')}</Tab>
						<Tab value="subscription">{t('provider.tab.subscription')}</Tab>
					</TabList>
				</Tabs>
				<div className="flex flex-wrap gap-2">
					<Input
						icon={<Search aria-hidden />}
						aria-label={t('provider.search.placeholder')}
						placeholder={t('provider.search.placeholder')}
						value={typed}
						onChange={(event) => setTyped(event.target.value)}
						onKeyDown={(event) => {
							if (event.key !== 'Escape' || event.nativeEvent.isComposing || !typed) return
							// Only the search ends, not the window.
							event.preventDefault()
							setTyped('')
						}}
						action={
							<span role="status" className="shrink-0 pr-1.5 text-muted-foreground text-xs empty:hidden">
								{query && t('provider.search.matchCount', { count: shown.length })}
							</span>
						}
						className="min-w-44 flex-1"
					/>
					<Button onClick={() => setAdding(true)} className="h-8">
						<Plus aria-hidden /> {t('provider.addCustom.button')}
					</Button>
				</div>
				<div className="flex flex-wrap gap-1.5">
					{PROVIDER_FILTERS.map(({ value, labelKey }) => (
						<Chip key={value} pressed={filters.has(value)} onClick={() => setFilters(toggled(filters, value))}>
							{t(labelKey)}
						</Chip>
					))}
				</div>
				{shown.length > 0 && (
					<Card className="divide-y">
						{shown.map((provider) => (
							<ProviderCard
								key={provider.id}
								provider={provider}
								account={accounts?.[provider.id]?.[0]}
								isOpen={openIds.has(provider.id)}
								calledField={call?.id === provider.id ? call.field : undefined}
								setOpenIds={setOpenIds}
							/>
						))}
					</Card>
				)}
				{shown.length === 0 && providers.length > 0 && (
					<p className="py-10 text-center text-muted-foreground">
						{t(tab === 'byok' ? 'provider.empty' : 'provider.subscription.empty')}
					</p>
				)}
			</div>
			{isAdding && (
				<AddCustomProviderDialog
					existingIds={new Set(providers.map(({ id }) => id))}
					onClose={() => setAdding(false)}
					onAdded={(id) => {
						setTab('byok')
						setOpenIds((ids) => new Set([...ids, id]))
					}}
				/>
			)}
		</SettingsPage>
	)
}

interface Call {
	/** The provider's id, name or vendor type, whichever the caller of `openProvider` knew. */
	provider: string
	field: ProviderField
	/** Set once the providers are loaded. */
	id?: string
}

/** Reads from the page's address whether the settings were opened for the user to correct something of a provider. */
function readCall(): Call | undefined {
	const query = new URLSearchParams(location.search)
	const provider = query.get('provider')
	return provider ? { provider, field: query.get('field') as ProviderField } : undefined
}

/**
 * Keeps the order that the list had first, so that no card moves while the user fills it in. New providers are on top.
 */
function useSteadyOrder(providers: ProviderEntry[]): ProviderEntry[] {
	const [places, setPlaces] = useState<ReadonlyMap<string, number>>()
	if (!places && providers.length > 0) {
		setPlaces(new Map(sortProviders(providers).map(({ id }, place) => [id, place])))
	}
	return useMemo(() => {
		const placeOf = ({ id }: ProviderEntry) => places?.get(id) ?? -1
		return providers.toSorted((a, b) => placeOf(a) - placeOf(b))
	}, [providers, places])
}
