import { greeting } from './words.js'

const { VelloraPlugin } = window.Vellora

/** Greets on every page, and remembers with which words it has ended. */
export default class Greeter extends VelloraPlugin {
	async onload() {
		document.documentElement.dataset.greeting = greeting
	}

	async onunload() {
		delete document.documentElement.dataset.greeting
		await new Promise((resolve) => setTimeout(resolve, 300))
		await this.saveData({ lastWords: greeting })
	}
}
