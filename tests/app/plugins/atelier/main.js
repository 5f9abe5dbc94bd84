/**
 * Registers all it brings while it loads: two kinds of node, a prompt bar, a menu item, a vendor
 * with its model, and a settings tab. The vendor is registered before its configuration is
 * ensured, since that refers to the type "atelier" which vendor.js exports. The settings are
 * loaded last, and the tab's callbacks share that one object.
 */
const { React, VelloraPlugin } = window.Vellora

/** Brings a vendor of pictures that takes no key, a kind of node that nothing is said to run, and one with a field. */
export default class Atelier extends VelloraPlugin {
	async onload() {
		const { canvas, provider } = this.app
		const kind = (type, label, more) =>
			canvas.registerNodeDef({ type, label, description: '', icon: 'Box', size: { width: 240, height: 180 }, ...more })
		kind('atelier.easel', 'Easel', { inputs: [{ name: 'prompt', type: 'text' }] })
		kind('atelier.card', 'Card')
		canvas.registerNodeBody('atelier.card', ({ node, onUpdate }) =>
			React.createElement('textarea', {
				'aria-label': 'Words',
				value: node.data.words ?? '',
				// The node's other data goes along with the new words, so an update that replaces
				// the whole object loses nothing.
				onChange: ({ target }) => onUpdate({ data: { ...node.data, words: target.value } }),
			}),
		)
		this.addNodeUI(['atelier.card'], {
			promptBar: {
				controls: Array.from({ length: 20 }, (_, index) => ({ type: 'text', key: `line ${index + 1}` })),
				onSubmit: ({ prompt }, { setState }) => setState('words', `Sent ${prompt}`),
			},
		})
		this.addContextMenuItem({
			id: 'easel',
			label: 'Add an easel',
			icon: 'Brush',
			action: (_ids, x, y) => canvas.addNode({ type: 'atelier.easel', label: 'Easel', x, y }),
		})
		await provider.register()
		await provider.ensureConfigured({
			type: 'atelier',
			id: 'atelier',
			name: 'Atelier',
			models: [{ id: 'oil', name: 'Oil', caps: ['Image'] }],
		})
		const settings = await this.loadSettings()
		this.addSettingTab({
			getSettingDefinitions: () => settings,
			settingItems: [{ name: 'Painter', control: { type: 'model', key: 'painter' } }],
			getControlValue: (key) => settings[key],
			// saveSettings takes no value, so the change has to be in the loaded object before it
			// is called.
			setControlValue: (key, value) => {
				settings[key] = value
				return this.saveSettings()
			},
		})
	}
}
