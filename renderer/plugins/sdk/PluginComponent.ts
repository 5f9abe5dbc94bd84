import { attempt } from '../../contributions/attempt'

/** A part of a plugin, which may have child components. `unload` runs the cleanups and unloads the children. */
export class PluginComponent {
	_loaded = false
	children: PluginComponent[] = []
	cleanups: (() => void)[] = []

	onload(): unknown {
		return undefined
	}
	onunload(): unknown {
		return undefined
	}

	load(): void {
		if (this._loaded) return
		this._loaded = true
		this.onload()
		for (const child of this.children) child.load()
	}

	unload(): void {
		if (!this._loaded) return
		this._loaded = false
		this.onunload()
		this.teardown()
	}

	/** Runs the cleanups, then unloads the children, both in reverse order. One that throws doesn't stop the others. */
	teardown(): void {
		const { cleanups, children } = this
		this.cleanups = []
		this.children = []
		for (const cleanup of cleanups.reverse()) attempt('[plugin-sdk] cleanup threw during unload:', cleanup)
		for (const child of children.reverse()) attempt('[plugin-sdk] child unload threw:', () => child.unload())
	}

	addChild<Child extends PluginComponent>(child: Child): Child {
		if (this.children.includes(child)) return child
		this.children.push(child)
		if (this._loaded) child.load()
		return child
	}

	removeChild<Child extends PluginComponent>(child: Child): Child {
		this.children = this.children.filter((other) => other !== child)
		child.unload()
		return child
	}

	register(cleanup: () => void): void {
		this.cleanups.push(cleanup)
	}

	/** Takes the function that ends a subscription, and calls it when the component is unloaded. */
	registerEvent(unsubscribe: () => void): void {
		this.register(unsubscribe)
	}

	registerDomEvent(
		target: EventTarget,
		type: string,
		listener: EventListenerOrEventListenerObject,
		options?: boolean | AddEventListenerOptions,
	): void {
		target.addEventListener(type, listener, options)
		this.register(() => target.removeEventListener(type, listener, options))
	}

	registerInterval(timer: number): number {
		this.register(() => clearInterval(timer))
		return timer
	}
}
