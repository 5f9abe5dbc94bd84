import type { Why } from '#shared'
import type { VendorRefusal } from './refusals'

/** The contract of every vendor adapter. Each step of a job builds a new adapter, so adapters keep no state. */

export type AdapterKind = 'image' | 'text' | 'video' | 'audio' | 'music' | 'threed' | 'lipsync'

/** The credentials of one provider. */
export interface ProviderContext {
	/** The stored provider's id, or the vendor type if no provider is stored. */
	providerId: string
	/** The vendor type: it picks the adapter. */
	type: string
	apiKey: string
	baseURL?: string
	/** Extra headers for the vendor's API. They replace the adapter's own headers of the same name. */
	headers?: Record<string, string>
	/** Settings of the plugin that contributed this vendor type. */
	settings?: PluginSettings
}

export type AdapterFactory<Adapter> = (context: ProviderContext, modelId: string) => Adapter

export interface PluginSettings {
	get(key: string): unknown
	getSecret(key: string): Promise<string | undefined>
	/** The secrets that `getSecret` has returned so far, so that `hideCredentials` can remove them from messages. */
	readSecrets: ReadonlySet<string>
}

/** The adapter factories of one vendor, by what the adapters make, and what else callers need from its folder. */
export interface VendorAdapters {
	image?: AdapterFactory<ImageAdapter>
	text?: AdapterFactory<TextAdapter>
	video?: AdapterFactory<AsyncMediaAdapter<VideoRequest>>
	audio?: AdapterFactory<AsyncMediaAdapter<SpeechRequest>>
	music?: AdapterFactory<AsyncMediaAdapter<MusicRequest>>
	threed?: AdapterFactory<AsyncMediaAdapter<ThreeDRequest>>
	lipsync?: AdapterFactory<AsyncMediaAdapter<LipsyncRequest>>
	/** The text adapter can read pictures and films. */
	readsMedia?: true
	/**
	 * Sends a harmless request that succeeds only with a valid key, for vendors that don't list their models. Returns
	 * `undefined` for a relay, which may not know that request.
	 */
	askWithKey?(context: ProviderContext): Promise<Response | undefined>
}

export interface ImageAdapter {
	generate(request: ImageRequest, options?: AdapterCallOptions): Promise<MediaResult>
	/** The vendor makes one image a call, even if `n` asks for more. */
	makesSingles?: true
	/** See `waitsItsTurn` of `AsyncMediaAdapter`. */
	waitsItsTurn?: true
}

export interface TextAdapter {
	generate(request: TextRequest): Promise<TextResult>
}

/** An adapter for work that takes a while: submit an order, poll until it has succeeded, then fetch the result. */
export interface AsyncMediaAdapter<Request> {
	submit(request: Request, options?: AdapterCallOptions): Promise<SubmitResult>
	/** Returns the vendor's errors as a `PollResult`, whereas `submit` and `fetchResult` throw them. */
	poll(vendorTaskId: string, options?: AdapterCallOptions): Promise<PollResult>
	/** If this throws a `TemporaryError`, a later call may succeed. */
	fetchResult(vendorTaskId: string, options?: AdapterCallOptions): Promise<MediaResult>
	/** Orders may wait in the adapter for their turn. The adapter calls `begin` right before it sends one. */
	waitsItsTurn?: true
}

export interface AdapterCallOptions {
	/** Fires when the job is cancelled. */
	signal?: AbortSignal
	/** Call it right before the order is sent. Throws if that isn't allowed any more. Repeated calls do no harm. */
	begin?(): Promise<void>
	/** Shows the user what must be done before the job can go on. Call it without `why` once that has happened. */
	hold?(why?: Why): Promise<void>
	/** Tells why a finished result can't be downloaded at the moment. Call it without `error` once that is over. */
	stall?(error?: Error): void
}

export interface SubmitResult {
	/** Names the order in calls of `poll` and `fetchResult`. Each adapter has its own format. */
	vendorTaskId: string
	/** Resolves once the work has ended. `undefined` if only polling can tell. */
	ended?: Promise<void>
}

export type PollStatus = 'running' | 'succeeded' | 'failed' | 'transient_error'

export interface PollResult {
	status: PollStatus
	message?: string
	/** 0 to 100 */
	progress?: number
	/** The error that ended the task, if the task ran in this process. */
	error?: unknown
	/**
	 * `unseen` if the vendor doesn't show the task, because it refuses the key. `lost` if the task or its result seems to
	 * be gone. A retry then orders anew.
	 */
	task?: 'unseen' | 'lost'
}

export interface MediaBytes {
	bytes: Uint8Array
	mimeType: string
}

export interface MediaResult extends MediaBytes {
	/** The further outputs of a call that made several, in order. */
	more?: MediaBytes[]
	/** What the call costs, computed from the usage that the vendor reports. `undefined` if that isn't known. */
	costUsd?: number
	/** How many outputs the vendor refused because it was busy. They can be ordered again later. */
	refused?: { count: number; refusal: VendorRefusal }
	/** The error of the outputs that failed for good. */
	failure?: unknown
	/** How many of the failed outputs were made and billed, but could not be downloaded. */
	lost?: number
}

export interface ImageRequest {
	prompt: string
	/** How many images are wanted. */
	n?: number
	refImages?: Uint8Array[]
	/** Entry i is a public address of `refImages[i]`, if it has one. */
	refImageUrls?: (string | undefined)[]
	mode: 't2i' | 'i2i'
	/** "16:9", or a size such as "1024x768". `fitImageRequest` may replace or remove it. */
	ratio?: string
	/** The ratio if it was chosen. `ratio` may be a node's default, which would crop the pictures of an edit. */
	chosenRatio?: string
	/** "1K", "2K" …, as the model's record names them. */
	resolution?: string
	negativePrompt?: string
}

export interface VideoRequest {
	prompt: string
	/** What the film is made from: text alone, pictures, a first and a last frame, or references. */
	mode?: 't2v' | 'i2v' | 'flf' | 'mref'
	durationSec?: number
	/** "720P", "1080p" …, or "1280x720" */
	size?: string
	/** "720P", "2K" …, as the model's record names them. */
	resolution?: string
	/** `fitVideoRequest` may replace or remove it. */
	ratio?: string
	/** Ask for sound. */
	audio?: boolean
	firstFrameImage?: Uint8Array
	firstFrameImageUrl?: string
	lastFrameImage?: Uint8Array
	lastFrameImageUrl?: string
	referenceImages?: Uint8Array[]
	referenceImageUrls?: (string | undefined)[]
	referenceVideoUrls?: string[]
	referenceAudioUrls?: string[]
}

export interface SpeechRequest {
	prompt: string
	voice?: string
	/** How fast the voice speaks; 1 is its usual speed. */
	speed?: number
	durationSec?: number
}

export interface MusicRequest {
	prompt: string
	durationSec?: number
}

export interface ThreeDRequest {
	prompt: string
	format: 'glb' | 'obj' | 'fbx'
	/** A public address or a data URL. */
	refImageUrl?: string
	/** The prompt as the user typed it, if skills have changed `prompt`. */
	typedPrompt?: string
}

export interface LipsyncRequest {
	refMedia: string
	audio: string
}

export interface TextRequest {
	/** The user's message. Ignored if there are `messages`. */
	prompt: string
	system?: string
	messages?: TextMessage[]
	tools?: ToolDeclaration[]
	toolChoice?: ToolChoice
	temperature?: number
	maxOutputTokens?: number
	/** `off` asks the model to think as little as it can. */
	reasoning?: 'off' | 'on'
	/** Images or a video to read, together with `prompt`. */
	media?: MediaBytes[]
}

export interface TextMessage {
	role: 'system' | 'user' | 'assistant' | 'tool'
	content: string
	toolCalls?: ToolCall[]
	/** The id of the call that a message of the role `tool` answers. */
	toolCallId?: string
	name?: string
	isError?: boolean
}

export interface ToolDeclaration {
	name: string
	description?: string
	/** A JSON Schema object. */
	parameters: Record<string, unknown>
}

export interface ToolCall {
	id: string
	name: string
	/** The parsed arguments, or the vendor's text when it is no JSON. */
	args: unknown
	/**
	 * `thoughtSignature` and `reasoningContent` hold what the model thought before the call. Some vendors refuse a
	 * conversation that repeats the call without them.
	 */
	thoughtSignature?: string
	reasoningContent?: string
}

export type ToolChoice = 'auto' | 'none' | { name: string }

export interface TextResult {
	text: string
	toolCalls?: ToolCall[]
	/** "stop", "length", "tool_use", or the vendor's own word. */
	stopReason?: string
}
