import { readJsonValue, writeJsonFile } from './jsonFile'
import { localeFile } from './paths'

/** Stores the language that was chosen on the pages. The main process only needs it for the system's dialogs. */
export async function keepLocale(locale: string): Promise<void> {
	if ((await readJsonValue(localeFile)) !== locale) await writeJsonFile(localeFile, locale)
}

export type Say = (chinese: string, english: string) => string

/**
 * Returns a function that picks the text in the user's language, such as `say('安装', 'Install')`. As on the pages,
 * Chinese is the default.
 */
export async function wording(): Promise<Say> {
	const isEnglish = (await readJsonValue(localeFile)) === 'en-US'
	return (chinese, english) => (isEnglish ? english : chinese)
}
