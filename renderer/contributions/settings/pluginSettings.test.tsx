// @vitest-environment jsdom
import { act, fireEvent, render, screen } from '@testing-library/react'
import { beforeEach, expect, test, vi } from 'vitest'
import { answerPages } from '../../../tests/answerPages'
import { LocaleProvider } from '../../core/locale'
import { useRunners } from '../../core/runners'
import { PluginSettingsTabView } from './PluginSettingsTabView'
import { refreshPluginSettingsTabs, type SettingEntry } from './settingsTab'

/**
 * `beforeEach` doesn't empty these two objects, so what a test writes is still there in the next.
 * The last test expects `values` to be empty at first, so the tests before it must not write to
 * it.
 */
const secrets: Record<string, string> = {}
const values: Record<string, unknown> = {}

/**
 * The id `demo:settings` makes `demo` the plugin id, under which the tab is tracked and refreshed.
 */
function show(settingItems: SettingEntry[]) {
	const tab = {
		id: 'demo:settings',
		label: 'Demo',
		settingItems,
		getControlValue: (key: string) => values[key],
		setControlValue(key: string, value: unknown) {
			values[key] = value
		},
		listener: undefined as (() => void) | undefined,
		_setChangeListener(listener?: () => void) {
			this.listener = listener
		},
		// Calling the listener draws the tab again, which reads `getControlValue` anew.
		refresh() {
			this.listener?.()
		},
		// Makes each unmount also check that a failing `hide` doesn't break the page.
		hide() {
			throw new Error('It has nothing to hide')
		},
	}
	return render(
		<LocaleProvider>
			<PluginSettingsTabView tab={tab} />
		</LocaleProvider>,
	)
}

beforeEach(() => {
	// The `hide` function of the tab always fails, which is logged.
	vi.spyOn(console, 'error').mockReturnValue()
	localStorage.setItem('vellora:locale', 'en-US')
	const main = answerPages({
		plugins: {
			secretHas: ({ key }) => key in secrets,
			secretSet: ({ pluginId, key, value }) => {
				secrets[key] = value
				// Sent after the secret is in `secrets`, so that a page that asks `secretHas`
				// again in response gets `true`.
				main.push('vellora:plugin:data-changed', { pluginId, storeId: `secret:${key}` })
				return { success: true }
			},
		},
	})
})

test('a secret is stored whole when its field is left or gone, and never comes back to the page', async () => {
	const items = [{ name: 'Key', control: { type: 'secret', key: 'token' } }]
	const first = show(items)
	const field = () => screen.getByLabelText<HTMLInputElement>('Key')
	const write = (text: string) => {
		field().focus()
		fireEvent.change(field(), { target: { value: text } })
	}
	write('sk-1')
	// Typing alone stores nothing.
	expect(secrets).toEqual({})
	field().blur()
	// The mask needs both the typed text to be dropped after storing and `secretHas` to answer
	// `true`.
	await vi.waitFor(() => expect(field().value).toBe('•'.repeat(10)))
	act(() => field().focus())
	// Focus replaces the mask with an empty text, so the mask can't become part of what is typed.
	// Leaving the field empty then keeps `sk-1` and brings the mask back.
	expect(field().value).toBe('')
	act(() => field().blur())
	expect(field().value).toBe('•'.repeat(10))
	write('sk-2')
	// The field goes away without a blur, so the clean-up of its effect has to store `sk-2`.
	first.unmount()
	await vi.waitFor(() => expect(secrets).toEqual({ token: 'sk-2' }))
	// The secret never went through the tab's `setControlValue`.
	expect(values).toEqual({})
})

test("models can be picked of plugins' vendors too, unless their plugin is off", async () => {
	const models = [{ modelId: 'm', caps: ['Image' as const], enabled: true }]
	const stored = { enabled: true, isDefault: false, hasKey: false, models, updatedAt: '', label: '' }
	const vendor = { pluginId: 'painter', type: 'atelier', modalities: ['image'], hasKey: false }
	answerPages({
		providers: {
			// No plugin contributes the type `gone` and `tasks` doesn't name it, so it must be
			// missing from the options. `atelier` isn't stored here, but comes from the plugin's
			// vendor.
			list: () => ['studio', 'gone'].map((id) => ({ ...stored, id, type: id, name: id })),
			tasks: () => ({ studio: ['text-to-image'], atelier: ['text-to-image'] }),
		},
		plugins: { listProviderContributions: () => [vendor] },
		routes: { resolve: () => ({ providerId: 'studio', modelId: 'm' }) },
	})
	// jsdom has no `scrollIntoView`, so an empty one stands in for it.
	Element.prototype.scrollIntoView = () => {}
	const { unmount } = show([{ name: 'Painter', control: { type: 'model', key: 'painter' } }])
	const pick = screen.getByRole('combobox', { name: 'Painter' })
	await vi.waitFor(() => expect(useRunners.getState().providers).toBeDefined())
	fireEvent.keyDown(pick, { key: 'Enter' })
	const options = screen.getAllByRole('option').map((option) => option.textContent)
	expect(options).toEqual(['Pick a provider…', 'studio', 'atelier'])
	unmount()
})

test('what a plugin finds wrong is kept out and said; a field in use keeps what is typed', async () => {
	const validate = async (value: unknown) => (value === 'bad' ? 'Not that one' : undefined)
	show([
		{ type: 'group', heading: 'Hidden', items: [{ name: 'Gone', visible: () => false }] },
		{ name: 'Word', control: { type: 'text', key: 'word', defaultValue: 'old', validate } },
	])
	// The group's one row is invisible, so its heading must go as well.
	expect(screen.queryByText('Hidden')).toBeNull()
	const field = screen.getByLabelText<HTMLInputElement>('Word')
	field.focus()
	fireEvent.change(field, { target: { value: 'bad' } })
	await screen.findByText('Not that one')
	expect(values).toEqual({})
	// The stored value changes while the field has the focus. The refresh must not replace `bad`,
	// which the user is still editing.
	values.word = 'from elsewhere'
	act(() => refreshPluginSettingsTabs('demo'))
	expect(field.value).toBe('bad')
	fireEvent.change(field, { target: { value: 'good' } })
	await vi.waitFor(() => expect(values.word).toBe('good'))
	expect(screen.queryByText('Not that one')).toBeNull()
	act(() => field.blur())
	// Once the field is left, a refresh shows the stored value again.
	values.word = 'new'
	act(() => refreshPluginSettingsTabs('demo'))
	expect(field.value).toBe('new')
})
