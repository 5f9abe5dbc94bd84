import * as React from 'react'
import { readableUrl } from '../../core/pageBridge'
import * as HostComponents from '../../ui'
import { STORYBOARD_COMPONENTS } from '../context/storyboardComponents'
import { createPlaygroundApi } from './createPlaygroundApi'
import { VelloraPlugin } from './VelloraPlugin'

/**
 * What plugins get from the app, because they can't import its modules. That includes React, because the hooks of
 * another copy of React don't work here.
 */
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
	// The browser can't fetch from the app's own schemes, so `readableUrl` translates such addresses.
	globalThis.fetch = (target, options) =>
		fetch(typeof target === 'string' || target instanceof URL ? readableUrl(String(target)) : target, options)
}
