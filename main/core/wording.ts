import { readJsonValue, writeJsonFile } from './jsonFile'
import { localeFile } from './paths'

/** Pages keep the language, and tell it. Here only the system's dialogs depend on it. */
export async function keepLocale(locale: string): Promise<void> {
	if ((await readJsonValue(localeFile)) !== locale) await writeJsonFile(localeFile, locale)
}

export type Say = (chinese: string, english: string) => string

/** Picks the wording: `say('安装', 'Install')`. As on the pages, it is Chinese until somebody picks. */
export async function wording(): Promise<Say> {
	const isEnglish = (await readJsonValue(localeFile)) === 'en-US'
	return (chinese, english) => (isEnglish ? english : chinese)
}
