import type { PublishAdapter } from '../../packages/shared/publishing/publishing'
import { PUBLISH_PAGES } from '../../packages/shared/publishing/publishPages'
import publishBilibiliVideo from './pages/bilibiliVideo?page-function'
import publishDouyinVideo from './pages/douyinVideo?page-function'
import publishRednoteDynamic from './pages/rednoteDynamic?page-function'

/** What publishing nodes take from here, by platform and kind. Windows load it anew only under a new version. */
export const PLUGIN_ADAPTERS: Record<keyof typeof PUBLISH_PAGES, PublishAdapter> = {
	'douyin:video': { ...PUBLISH_PAGES['douyin:video'], fnSource: publishDouyinVideo },
	'bilibili:video': { ...PUBLISH_PAGES['bilibili:video'], fnSource: publishBilibiliVideo },
	'rednote:dynamic': { ...PUBLISH_PAGES['rednote:dynamic'], fnSource: publishRednoteDynamic },
}

interface VelloraGlobal {
	Vellora: { VelloraPlugin: new () => object }
}

/** Every window loads the plugin, though it adds nothing there. */
export default class PublishAdaptersPlugin extends (globalThis as unknown as VelloraGlobal).Vellora.VelloraPlugin {}
