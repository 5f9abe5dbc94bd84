import type { PublishAdapter } from '../../packages/shared/publishing/publishing'
import { PUBLISH_PAGES } from '../../packages/shared/publishing/publishPages'
import publishBilibiliVideo from './pages/bilibiliVideo?page-function'
import publishDouyinVideo from './pages/douyinVideo?page-function'
import publishRednoteDynamic from './pages/rednoteDynamic?page-function'

/**
 * The adapters that publishing nodes use, by platform and kind. Raise the version in `manifest.json` with each change,
 * because the app only replaces an installed copy by a newer version.
 */
export const PLUGIN_ADAPTERS: Record<keyof typeof PUBLISH_PAGES, PublishAdapter> = {
	'douyin:video': { ...PUBLISH_PAGES['douyin:video'], fnSource: publishDouyinVideo },
	'bilibili:video': { ...PUBLISH_PAGES['bilibili:video'], fnSource: publishBilibiliVideo },
	'rednote:dynamic': { ...PUBLISH_PAGES['rednote:dynamic'], fnSource: publishRednoteDynamic },
}

interface VelloraGlobal {
	Vellora: { VelloraPlugin: new () => object }
}

/** Every window loads the plugin and needs this class, though the plugin adds nothing there. */
export default class PublishAdaptersPlugin extends (globalThis as unknown as VelloraGlobal).Vellora.VelloraPlugin {}
