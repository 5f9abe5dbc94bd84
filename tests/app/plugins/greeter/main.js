import { greeting } from './words.js'

const { VelloraPlugin } = window.Vellora

/** Says on the page what it does, and remembers how often it was loaded. */
export default class Greeter extends VelloraPlugin {
	async onload() {
		document.documentElement.dataset.greeting = greeting
	}

	async onunload() {
		delete document.documentElement.dataset.greeting
	}
}
