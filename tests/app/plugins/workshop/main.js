/*
 * Registers a node kind with a button that adds it, two buttons for image nodes, a panel and a
 * settings tab. The greeting from words.js is both the card's output and the panel's text, so a
 * change there shows in both.
 */
import { greeting } from './words.js'

const { React, VelloraPlugin } = window.Vellora

/** Adds a bit of everything that plugins can add to the canvas and the settings. */
export default class Workshop extends VelloraPlugin {
	async onload() {
		const { app } = this
		// The object gives the sign its value until the user sets one. It has to be awaited,
		// because this.settings is read further down.
		await this.loadSettings({ sign: 'open' })

		app.canvas.registerNodeDef({
			type: 'workshop.card',
			label: 'Card',
			description: 'A card of the workshop',
			icon: 'Box',
			color: '#10b981',
			size: { width: 240, height: 140 },
			ui: { body: { type: 'text', source: 'text' } },
			runtime: { execute: async () => ({ outputs: { text: greeting } }) },
		})
		this.addToolbarButton({
			id: 'add',
			label: 'Add a card',
			icon: '🛠',
			onClick: () => app.canvas.addNode({ type: 'workshop.card', label: 'Card', x: 0, y: 0 }),
		})
		this.addNodeUI(['image'], {
			toolbar: [
				{ type: 'button', id: 'praise', label: 'Praise', action: ({ setState }) => setState('praise', 'Well done') },
				{ type: 'button', id: 'weigh', label: 'Weigh', visible: ({ scales }) => scales.areFree, action() {} },
			],
		})
		this.addPanel({ id: 'sign', title: 'Sign', render: () => React.createElement('p', null, greeting) })

		// Taken after loading, so that the callbacks below change the same object that
		// saveSettings, called without a value, has to store.
		const { settings } = this
		this.addSettingTab({
			getSettingDefinitions: () => this.settings,
			settingItems: [
				{ name: 'Sign', desc: 'What the door says', control: { type: 'text', key: 'sign' } },
				{ name: 'Key', control: { type: 'secret', key: 'token' } },
			],
			getControlValue: (key) => settings[key],
			setControlValue: (key, value) => {
				settings[key] = value
				return this.saveSettings()
			},
		})
	}
}
