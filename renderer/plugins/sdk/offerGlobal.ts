import * as React from 'react'
import { readableUrl } from '../../core/pageBridge'
import * as HostComponents from '../../ui'
import { STORYBOARD_COMPONENTS } from '../context/storyboardComponents'
import { createPlaygroundApi } from './createPlaygroundApi'
import { VelloraPlugin } from './VelloraPlugin'

/** Plugins import nothing of the app: they find it here. With another React their components would not fit in. */
const offered = {
	React,
	VelloraPlugin,
	createPlaygroundApi,
	HostComponents,
	StoryboardComponents: STORYBOARD_COMPONENTS,
}

export function offerGlobal(): void {
	Object.assign(globalThis, { Vellora: offered })
	const { fetch } = globalThis
	// The browser fetches nothing from the app's own schemes.
	globalThis.fetch = (target, options) =>
		fetch(typeof target === 'string' || target instanceof URL ? readableUrl(String(target)) : target, options)
}
