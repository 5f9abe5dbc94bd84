// Updates `modelMetadata.json`, the table with facts about models: `node scripts/make-model-metadata.mjs`.
// The facts come from the data files of two npm packages. @mastra/core (Apache-2.0) knows nearly all services.
// @earendil-works/pi-ai (MIT) knows fewer services, but also context windows and prices.

import { execFileSync } from 'node:child_process'
import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const root = join(import.meta.dirname, '..')
const target = join(root, 'renderer/settings/catalog/modelMetadata.json')
const readJson = (path) => JSON.parse(readFileSync(path, 'utf8'))

/** The names of services in `@earendil-works/pi-ai`, if they differ from those in `@mastra/core`. */
const PI_NAMES = {
	'alibaba-token-plan': 'qwen-token-plan',
	'alibaba-token-plan-cn': 'qwen-token-plan-cn',
	bailing: 'ant-ling',
	'fireworks-ai': 'fireworks',
	'kimi-code-plan-cn': 'kimi-coding',
	'kimi-code-plan-global': 'kimi-coding',
	'minimax-cn-coding-plan': 'minimax-cn',
	togetherai: 'together',
	'zhipuai-coding-plan': 'zai-coding-cn',
}

const unpacked = mkdtempSync(join(tmpdir(), 'model-metadata-'))

/** Downloads a package and returns the folder with its built files. None of its code runs. */
function unpack(name) {
	const cwd = join(unpacked, name)
	mkdirSync(cwd, { recursive: true })
	const answer = execFileSync('npm', ['pack', '--json', `${name}@latest`], { cwd, encoding: 'utf8' })
	execFileSync('tar', ['-xzf', JSON.parse(answer)[0].filename], { cwd })
	return join(cwd, 'package/dist')
}

function factsOf(service) {
	const models = {}
	const capabilities = join(mastra, 'capabilities', `${service}.json`)
	const { attachment = [], reasoning = {} } = existsSync(capabilities) ? readJson(capabilities) : {}
	for (const id of services[service]?.models ?? [])
		models[id] = { r: Object.hasOwn(reasoning, id), a: attachment.includes(id) }

	const details = join(pi, 'providers/data', `${PI_NAMES[service] ?? service}.json`)
	const known = existsSync(details) ? Object.values(readJson(details)).flatMap((group) => Object.entries(group)) : []
	// Left out are names that begin with "~". They stand for the newest model, so their prices and limits change.
	const chats = known.filter(([key]) => /^chat:[^~]/.test(key)).map(([, model]) => model)
	// If all prices are 0, the service is paid by the month.
	const hasPrices = chats.some(({ cost }) => cost.input > 0)
	for (const { id, contextWindow, cost, reasoning, input } of chats) {
		const { r = false, a = false } = models[id] ?? {}
		models[id] = {
			c: contextWindow,
			...(hasPrices && { i: cost.input, o: cost.output }),
			r: r || reasoning,
			t: true, // The package only lists models that can use tools.
			a: a || input.includes('image'),
		}
	}
	return models
}

/** Writes a record as JSON with one entry a line. */
const lines = (record, write) => {
	const entries = Object.entries(record).map(([name, value]) => `${JSON.stringify(name)}: ${write(value)}`)
	return `{\n${entries.join(',\n')}\n}`
}
const sorted = (record) => Object.fromEntries(Object.entries(record).sort(([a], [b]) => (a < b ? -1 : 1)))
const writeFacts = (facts) => JSON.stringify(facts, (_name, value) => (value === false ? undefined : value))

const mastra = unpack('@mastra/core')
const pi = unpack('@earendil-works/pi-ai')
const services = readJson(join(mastra, 'provider-registry.json')).providers
// Only services that are already in the table are updated, because the app's catalog has no others.
const table = Object.fromEntries(Object.keys(readJson(target)).map((service) => [service, sorted(factsOf(service))]))
writeFileSync(
	target,
	lines(table, (models) => lines(models, writeFacts)),
)
execFileSync('npx', ['biome', 'format', '--write', target], { cwd: root, stdio: 'inherit' })
rmSync(unpacked, { recursive: true })
