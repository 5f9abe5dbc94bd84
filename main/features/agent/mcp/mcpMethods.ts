/*
 * Turns an offer of tools, resources and prompts into a map from each MCP method name to the
 * function that answers it. The functions take the request's `params` and return the bare result,
 * or throw an `RpcError` with a code. Failures take two ways: a tool that throws still gives a
 * result, while a resource or prompt that throws gives a protocol error. Connections, tokens and
 * the order of calls are not handled here.
 */
import { errorText } from '#shared'
import { RpcError } from '../acp/acpPeer'

/** The supported versions of the Model Context Protocol. A client that names none of them gets the latest. */
const [LATEST, ...EARLIER] = ['2025-06-18', '2025-03-26', '2024-11-05']

/**
 * Codes of JSON-RPC. An unknown tool is reported as `methodNotFound`, an unknown resource or
 * prompt as `invalidParams`.
 */
const ERRORS = { methodNotFound: -32601, invalidParams: -32602, internalError: -32603 }

export type Fields = Record<string, unknown>

/** Returns a JSON object as it is, and an empty object for any other value. */
export const fieldsOf = (value: unknown): Fields =>
	typeof value === 'object' && value !== null && !Array.isArray(value) ? (value as Fields) : {}

export interface McpToolOutput {
	text: string
	images?: { dataBase64: string; mimeType: string }[]
	/**
	 * Sent as `structuredContent` unless it is `undefined`, so even `null` or `false` goes out.
	 */
	structured?: unknown
	isError?: boolean
}

export interface McpTool {
	name: string
	description: string
	inputSchema: object
	outputSchema?: object
	/** The signal fires when the client no longer waits. */
	handler(input: Fields, signal: AbortSignal): McpToolOutput | Promise<McpToolOutput>
}

export interface McpResource {
	uri: string
	name: string
	description?: string
	/**
	 * Used for the content only if `read` names no type itself.
	 */
	mimeType?: string
	read(): Promise<{ text: string; mimeType?: string }> | { text: string; mimeType?: string }
}

interface McpPromptText {
	description?: string
	messages: { role: string; content: { text: string } }[]
}

export interface McpPrompt {
	name: string
	description?: string
	arguments?: { name: string; description?: string; required?: boolean }[]
	/**
	 * Gets string values only, and is called only when every required argument is among them.
	 */
	get(values: Record<string, string>): McpPromptText | Promise<McpPromptText>
}

/**
 * Resources and prompts that are left out or empty aren't announced as capabilities, but their
 * list methods still answer with an empty list.
 */
export interface McpOffer {
	name: string
	version: string
	tools: McpTool[]
	resources?: McpResource[]
	prompts?: McpPrompt[]
}

type Method = (params: Fields, signal: AbortSignal) => object | Promise<object>

/** What a server answers to each method. */
export function mcpMethods({ name, version, tools, resources = [], prompts = [] }: McpOffer): Map<string, Method> {
	// If two tools share a name, both are listed, but calls go to the later one. The same holds
	// for the two maps below.
	const toolsByName = new Map(tools.map((tool) => [tool.name, tool]))
	const resourcesByUri = new Map(resources.map((resource) => [resource.uri, resource]))
	const promptsByName = new Map(prompts.map((prompt) => [prompt.name, prompt]))

	return new Map<string, Method>([
		[
			'initialize',
			({ protocolVersion }) => ({
				protocolVersion: EARLIER.find((known) => known === protocolVersion) ?? LATEST,
				capabilities: {
					tools: { listChanged: false },
					...(resources.length > 0 && { resources: { subscribe: false, listChanged: false } }),
					...(prompts.length > 0 && { prompts: { listChanged: false } }),
				},
				serverInfo: { name, version },
			}),
		],
		['tools/list', () => ({ tools: tools.map(({ handler: _, ...listed }) => listed) })],
		[
			'tools/call',
			({ name, arguments: input }, signal) => {
				// `name` here is the tool's name from the request and hides the server's name from
				// the offer.
				if (typeof name !== 'string') throw new RpcError(ERRORS.invalidParams, 'tools/call requires a string `name`')
				const tool = toolsByName.get(name)
				if (!tool) throw new RpcError(ERRORS.methodNotFound, `unknown tool "${name}"`)
				// Missing arguments, or a list such as `[1]`, reach the tool as an empty object.
				return callTool(tool, fieldsOf(input), signal)
			},
		],
		['resources/list', () => ({ resources: resources.map(({ read: _, ...listed }) => withoutEmpty(listed)) })],
		[
			'resources/read',
			async ({ uri }) => {
				const resource = find(resourcesByUri, uri, 'resource')
				// The default applies only to `undefined`. An empty type from `read` therefore
				// stays empty, and the next line leaves it out.
				const { text, mimeType = resource.mimeType } = await orFail(`resource "${uri}"`, () => resource.read())
				return { contents: [{ uri, ...(mimeType && { mimeType }), text }] }
			},
		],
		['prompts/list', () => ({ prompts: prompts.map(listedPrompt) })],
		[
			'prompts/get',
			async ({ name, arguments: given }) => {
				const prompt = find(promptsByName, name, 'prompt')
				// Values of other types are dropped, not converted. With `{ who: 7 }`, `who`
				// counts as missing and is refused below if it is required.
				const texts = Object.entries(fieldsOf(given)).filter(([, value]) => typeof value === 'string')
				const values = Object.fromEntries(texts) as Record<string, string>
				// `hasOwn` keeps an argument called `toString` from being found on the prototype.
				// An empty string counts as given.
				const missing = prompt.arguments?.find((argument) => argument.required && !Object.hasOwn(values, argument.name))
				if (missing) throw new RpcError(ERRORS.invalidParams, `prompt "${name}" requires argument "${missing.name}"`)
				const { description, messages } = await orFail(`prompt "${name}"`, () => prompt.get(values))
				return {
					...(description && { description }),
					messages: messages.map(({ role, content }) => ({ role, content: { type: 'text', text: content.text } })),
				}
			},
		],
	])
}

async function callTool(tool: McpTool, input: Fields, signal: AbortSignal): Promise<object> {
	// The text always comes first and the pictures follow in their order. `isError` appears only
	// when it is true, so a successful answer lacks the field.
	const { text, images = [], structured, isError } = await runTool(tool, input, signal)
	return {
		content: [
			{ type: 'text', text },
			...images.map(({ dataBase64: data, mimeType }) => ({ type: 'image', data, mimeType })),
		],
		...(structured !== undefined && { structuredContent: structured }),
		...(isError && { isError }),
	}
}

/** Returns a tool's error as its result, because the model reads results, but not the errors of the protocol. */
async function runTool(tool: McpTool, input: Fields, signal: AbortSignal): Promise<McpToolOutput> {
	try {
		// The `await` is needed: without it, a promise that rejects later would get past this
		// `catch`.
		return await tool.handler(input, signal)
	} catch (error) {
		return { text: `tool "${tool.name}" failed: ${errorText(error)}`, isError: true }
	}
}

function find<Entry>(entries: Map<string, Entry>, key: unknown, what: string): Entry {
	// A key that isn't a string is looked up as an empty name, so it gets the same error as an
	// unknown one unless an entry has that name.
	const name = typeof key === 'string' ? key : ''
	const found = entries.get(name)
	if (!found) throw new RpcError(ERRORS.invalidParams, `unknown ${what} "${name}"`)
	return found
}

async function orFail<Result>(what: string, work: () => Result | Promise<Result>): Promise<Result> {
	try {
		return await work()
	} catch (error) {
		// Everything thrown by the work gets this code, even an `RpcError` with a code of its own.
		throw new RpcError(ERRORS.internalError, `${what} failed: ${errorText(error)}`)
	}
}

/**
 * An empty list of arguments becomes `false` here, which `withoutEmpty` then removes. Each
 * argument is cleaned too: `{ name: 'who', required: false }` is listed as `{ name: 'who' }`.
 */
const listedPrompt = ({ name, description, arguments: declared = [] }: McpPrompt) =>
	withoutEmpty({ name, description, arguments: declared.length > 0 && declared.map(withoutEmpty) })

/**
 * Drops every falsy value, so `0`, `false` and empty strings go as well as `undefined`. Empty
 * lists and objects stay.
 */
const withoutEmpty = (record: object): object => Object.fromEntries(Object.entries(record).filter(([, value]) => value))
