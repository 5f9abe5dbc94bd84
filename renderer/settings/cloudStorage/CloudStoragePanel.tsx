/*
 * Lists the user's cloud storage configurations and lets the user add, change, test and remove
 * them. `useStorageConfigs` holds the data and carries out the changes; the panel itself only
 * remembers which rows are unfolded. Each row gets callbacks bound to its configuration, and
 * removal goes through a confirmation first.
 */
import { Cloud, Plus } from 'lucide-react'
import { useState } from 'react'
import { STORAGE_KINDS, type StorageKind } from '#shared'
import { useStorageConfigs } from '../../core/cloudStorage/useStorageConfigs'
import { ipcClient } from '../../core/ipcClient'
import { useLocale } from '../../core/locale'
import { Button, Card, confirm, EmptyState, ErrorLine, Menu, MenuItem } from '../../ui'
import { SettingsPage } from '../../ui/SettingsPage'
import { StorageConfigRow } from './StorageConfigRow'

export function CloudStoragePanel() {
	const { t } = useLocale()
	const { configs, loading, error, create, update, remove, test } = useStorageConfigs()
	// Several rows can be open at once. The ids live here, not in the rows, so that `add` can open
	// a row it has just created.
	const [openIds, setOpenIds] = useState<readonly string[]>([])

	// The new configuration is named after its service and opens at once for filling in. If
	// `create` returns nothing, no row opens.
	const add = async (kind: StorageKind) => {
		const added = await create(kind, t(`storage.${kind}.name`))
		if (added) setOpenIds((ids) => [...ids, added.id])
	}
	const toggle = (id: string) =>
		setOpenIds((ids) => (ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id]))
	const ask = async (id: string, name: string) => {
		// A failed lookup counts as no nodes, so it can't keep the user from removing the
		// configuration.
		const nodes = await ipcClient.storage.nodesShowing.invoke({ configId: id }).catch(() => [])
		// If five nodes are found and two of them need the storage, the dialog warns about two. At
		// zero the warning is left out.
		const count = nodes.filter(({ needsStorage }) => needsStorage).length
		const title = t('storage.remove.confirm', { name })
		const message = count > 0 ? t('storage.remove.shown', { count }) : undefined
		if (await confirm({ title, message, confirmLabel: t('storage.delete'), danger: true })) await remove(id)
	}

	// Shown in the page header once there are configurations, otherwise in the empty state. While
	// the first load runs, it is in neither place.
	const addMenu = (
		<Menu
			align="end"
			trigger={
				<Button look={configs.length > 0 ? 'outline' : 'primary'}>
					<Plus aria-hidden /> {t('storage.add.button')}
				</Button>
			}
		>
			{STORAGE_KINDS.map((kind) => (
				<MenuItem key={kind} onSelect={() => void add(kind)}>
					{t(`storage.${kind}.name`)}
				</MenuItem>
			))}
		</Menu>
	)

	return (
		<SettingsPage title={t('storage.title')} note={t('storage.note')} action={configs.length > 0 && addMenu}>
			<div className="grid gap-3">
				{error && <ErrorLine boxed>{error}</ErrorLine>}
				{configs.length > 0 && (
					<Card className="divide-y">
						{configs.map((config) => (
							<StorageConfigRow
								key={config.id}
								config={config}
								expanded={openIds.includes(config.id)}
								onToggleExpand={() => toggle(config.id)}
								onUpdate={(patch) => void update(config, patch)}
								onRemove={() => void ask(config.id, config.name)}
								onTest={() => test(config.id)}
							/>
						))}
					</Card>
				)}
				{configs.length === 0 && !loading && (
					<Card>
						<EmptyState icon={<Cloud aria-hidden />} title={t('storage.empty')} action={addMenu} />
					</Card>
				)}
			</div>
		</SettingsPage>
	)
}
