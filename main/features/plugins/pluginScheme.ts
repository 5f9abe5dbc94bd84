/*
 * Turns a plugin URL into a path inside that plugin's folder and answers the request with that
 * path and its type. A throw on the way, from a malformed escape to a missing file, is caught in
 * one place and becomes a 404 with the message in its body.
 */
import { existsSync } from 'node:fs'
import { join, normalize, relative, sep } from 'node:path'
import { errorText, mimeForName } from '#shared'
import { type SchemeAnswer, type SchemeHandler, webTypeOf } from '../../shell'
import { pluginDirFor } from './manifest'

/** `vellora-plugin://<id>/<path>?whatever=1` is a file of a plugin's folder. */
export function resolvePluginUrl(url: string): string {
	const [, host = '', path = ''] = /^[^:]+:\/\/([^/?#]*)([^?#]*)/.exec(url) ?? []
	// Decoding comes before splitting, so an encoded separator also counts: `/..%5cx` becomes the
	// names ``, `..` and `x`, and the next line refuses it.
	const names = decodeURIComponent(path).split(/[/\\]/)
	if (names.includes('..')) throw new Error(`plugin path escapes plugin dir: traversal in ${url}`)
	const id = decodeURIComponent(host)
	const file = names.join('/').replace(/^\/+/, '')
	if (!id || !file) throw new Error(`invalid plugin url: ${url}`)
	const folder = pluginDirFor(id)
	const resolved = normalize(join(folder, file))
	if (!resolved.startsWith(folder + sep)) {
		throw new Error(`plugin path escapes plugin dir: ${id}/${relative(folder, resolved)}`)
	}
	return resolved
}

async function answerPluginRequest({ url }: { url: string }): Promise<SchemeAnswer> {
	try {
		const path = resolvePluginUrl(url)
		if (!existsSync(path)) throw new Error(`no such file: ${url}`)
		return { path, type: webTypeOf(path) ?? mimeForName(path), headers: { 'Cache-Control': 'no-cache' } }
	} catch (error) {
		return { status: 404, body: `plugin protocol error: ${errorText(error)}` }
	}
}

/** The files of plugins, enabled or not. */
export const pluginSchemes: Record<string, SchemeHandler> = { 'vellora-plugin': answerPluginRequest }
