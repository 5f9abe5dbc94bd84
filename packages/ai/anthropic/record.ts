/*
 * Describes Anthropic as plain data: its host, the signs by which its errors are recognised, its
 * models and their successors.
 */
import { anthropicList } from '../modelLists'
import { defaults, model, type VendorRecord, VISION } from '../vendorRecord'

/**
 * The `gone` pattern expects status, error type and message in one line, in this order. `newest`
 * looks at Sonnet models only and captures a version such as "5-6", with a hyphen.
 */
export const anthropicRecord: VendorRecord = {
	name: 'Anthropic',
	chineseName: undefined,
	promptLanguage: 'en',
	type: 'anthropic',
	tile: { letters: 'AN', color: '#d97757' },
	anthropicHost: undefined,
	host: 'https://api.anthropic.com',
	keyPage: 'https://console.anthropic.com/settings/keys',
	list: anthropicList,
	signs: { gone: /^404 not_found_error model:/, busy: /overloaded_error/, accountEmpty: /credit balance is too low/i },
	defaults: defaults({ Text: 'claude-sonnet-5-5' }),
	models: [
		model('claude-sonnet-5-6', 'Claude Sonnet 5.6', VISION, { successors: ['claude-sonnet-5-5'] }),
		model('claude-sonnet-5-5', 'Claude Sonnet 5.5', VISION, { successors: ['claude-sonnet-5-6', 'claude-sonnet-5'] }),
		model('claude-opus-5-6', 'Claude Opus 5.6', VISION, { successors: ['claude-opus-5-5'] }),
		model('claude-haiku-5-5', 'Claude Haiku 5.5', VISION, { successors: ['claude-haiku-4-5'] }),
	],
	retired: [
		['claude-sonnet-4-5', 'claude-sonnet-5-5'],
		['claude-opus-4-5', 'claude-opus-5-5'],
	],
	newest: { Text: /^claude-sonnet-([\d-]+)$/ },
}
