import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { fewAtOnce, releaseZipUrl, type ThemePreview } from '#shared'
import { withTempDir } from '../../core/withTempDir'
import { askMarket, assertOk } from '../marketplace/askMarket'
import { keepAnswers } from '../marketplace/keepAnswers'
import { reviewedTagOf } from '../marketplace/registry'
import { fetchReleaseManifest } from '../marketplace/releases'
import { archiveKindOf, unpackArchive } from '../plugins/install/unpack'
import { loadPluginThemeFiles } from '../plugins/themes/loadPluginThemeFiles'

/** The limit for the archive and for its content. The user has only asked for a preview, not for a large download. */
const MAX_MB = 20

/** Limits how many downloads run at once, because a page asks for the previews of a whole list together. */
const inTurn = fewAtOnce(4)

/** The first theme of a plugin in the market, which needn't be installed. `null` if it has none or can't be loaded. */
export const previewMarketTheme = keepAnswers((repo) => inTurn(() => readTheme(repo)), { otherwise: null })

async function readTheme(repo: string): Promise<ThemePreview | null> {
	const manifest = await fetchReleaseManifest(repo)
	if (!manifest) throw new Error('its manifest could not be read')
	if (!manifest.theme) return null
	const url = releaseZipUrl({ id: manifest.id, repo, tag: await reviewedTagOf(repo) })
	return await withTempDir('theme-preview-', async (temporary) => {
		const { response, body } = await askMarket(url, { maxMb: MAX_MB })
		assertOk(response)
		const kind = archiveKindOf(body)
		if (!kind) throw new Error(`${url} holds no archive`)
		const archive = join(temporary, 'archive')
		await writeFile(archive, body)
		const folder = join(temporary, 'extracted')
		await unpackArchive(archive, kind, folder, MAX_MB)
		const { appearance, colors } = (await loadPluginThemeFiles(folder, manifest))[0]!.theme
		return { appearance, colors, label: manifest.name }
	})
}
