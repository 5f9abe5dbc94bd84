/*
 * Turns the entries that a plugin describes into sections and rows, and ties the plugin's tab to
 * the time that it is on the screen. Each drawing reads `settingItems` anew, lets `inSections`
 * group them, and leaves the choice of the row's kind to `ItemView`. Rows get `drawAgain` as
 * `onDone`, so functions given as `visible` or `disabled` are evaluated again after a change.
 */
import { type ReactNode, useEffect, useReducer } from 'react'
import { SettingsGroup, SettingsPage } from '../../ui/SettingsPage'
import { Drawn } from '../PluginErrorBoundary'
import { attemptFor } from '../pluginFaults'
import { ActionRow } from './ActionRow'
import { ControlRow } from './ControlRow'
import { Row } from './Row'
import { SettingListView } from './SettingListView'
import {
	type PluginSettingsTab,
	pluginIdOf,
	readFlag,
	type SettingEntry,
	type SettingGroup,
	type SettingItem,
	type SettingList,
	trackSettingsTab,
} from './settingsTab'

/** A plugin's settings, drawn from the rows that it describes. */
export function PluginSettingsTabView({ tab }: { tab: PluginSettingsTab }) {
	// The count itself isn't used. A plugin changes its tab in place, which React can't notice, so
	// a new number has to trigger the drawing.
	const [, drawAgain] = useReducer((times: number) => times + 1, 0)
	useEffect(() => {
		tab._setChangeListener?.(drawAgain)
		const pluginId = pluginIdOf(tab)
		const untrack = pluginId ? trackSettingsTab(pluginId, tab) : () => {}
		tab.update?.()
		// The first drawing came before `update`, which may have changed `settingItems` without
		// calling the listener.
		drawAgain()
		return () => {
			untrack()
			// The error boundary around the tab disappears as well, so an error here would break the whole window.
			void attemptFor(pluginId, 'hide()', () => {
				// Taken back before `hide` runs, because a `hide` that throws would otherwise
				// leave the plugin holding `drawAgain`.
				tab._setChangeListener?.()
				tab.hide?.()
			})
		}
	}, [tab])

	// With the control's key as its React key, an input keeps its state when rows above it in the
	// section appear or disappear. Rows without a control go by position.
	const rows = (items: SettingItem[]) =>
		items.map((item, index) => <ItemView key={item.control?.key ?? index} item={item} tab={tab} onDone={drawAgain} />)
	const drawn = inSections(tab.settingItems ?? []).map((section, index) => {
		if ('list' in section) return <SettingListView key={index} list={section.list} row={(item) => rows([item])} />
		const { heading, items } = section
		return (
			<SettingsGroup key={index} heading={heading}>
				{rows(items)}
			</SettingsGroup>
		)
	})
	return <SettingsPage title={tab.label}>{drawn}</SettingsPage>
}

type Section = { heading?: string; items: SettingItem[] } | { list: SettingList }

const isOfType = <Entry extends SettingGroup | SettingList>(entry: SettingEntry, type: Entry['type']): entry is Entry =>
	'type' in entry && entry.type === type

/**
 * Puts rows that follow one another into one section. Sections without a visible row are left out, with their heading.
 * Lists are always kept.
 */
function inSections(entries: readonly SettingEntry[]): Section[] {
	// For example, row A, heading H, row B, a list and row C become four sections: A without a
	// heading, B under H, the list, and C without a heading.
	const sections: Section[] = []
	let open: { heading?: string; items: SettingItem[] } | undefined
	const begin = (heading?: string) => {
		open = { heading, items: [] }
		sections.push(open)
		return open
	}
	const isVisible = ({ visible }: SettingItem) => readFlag(visible, true)
	for (const entry of entries) {
		if (isOfType<SettingList>(entry, 'list')) {
			sections.push({ list: entry })
			open = undefined
		} else if (isOfType<SettingGroup>(entry, 'group')) {
			if (readFlag(entry.visible, true)) begin(entry.heading).items.push(...entry.items.filter(isVisible))
			// Even a hidden group ends the open section, so a plain row after it begins a new one.
			open = undefined
		} else if (!isVisible(entry)) continue
		else if (isHeading(entry)) begin(entry.name)
		else (open ?? begin()).items.push(entry)
	}
	return sections.filter((section) => 'list' in section || section.items.length > 0)
}

/**
 * A row that sets `heading` but also has a control, `render` or action is drawn as an ordinary
 * row.
 */
const isHeading = ({ heading, control, render, action }: SettingItem): boolean =>
	heading === true && !control && !render && !action

function ItemView({ item, tab, onDone }: { item: SettingItem; tab: PluginSettingsTab; onDone(): void }): ReactNode {
	const { control, render, action } = item
	if (control) return <ControlRow item={item} control={control} tab={tab} onDone={onDone} />
	if (render)
		return (
			<Row item={item}>
				<Drawn render={render} />
			</Row>
		)
	return action ? <ActionRow item={item} onDone={onDone} /> : <Row item={item} />
}
