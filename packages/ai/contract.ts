import type { Why } from '#shared'
import type { VendorRefusal } from './refusals'

/** What every vendor adapter takes and gives. Adapters keep no state: they are built anew for each step of a job. */

export type AdapterKind = 'image' | 'text' | 'video' | 'audio' | 'music' | 'threed' | 'lipsync'

/** The credentials of one provider. */
export interface ProviderContext {
	/** The stored provider's id, or a vendor type. */
	providerId: string
	/** The vendor type: it picks the adapter. */
	type: string
	apiKey: string
	baseURL?: string
	/** Merged last into the headers of every request to the vendor. */
	headers?: Record<string, string>
	/** Settings of the plugin that contributed this vendor type. */
	settings?: PluginSettings
}

export type AdapterFactory<Adapter> = (context: ProviderContext, modelId: string) => Adapter

export interface PluginSettings {
	get(key: string): unknown
	getSecret(key: string): Promise<string | undefined>
	/** What was read of them: no message may quote it. */
	readSecrets: ReadonlySet<string>
}

/** One vendor's factories, by what they make, and what else only its folder knows. */
export interface VendorAdapters {
	image?: AdapterFactory<ImageAdapter>
	text?: AdapterFactory<TextAdapter>
	video?: AdapterFactory<AsyncMediaAdapter<VideoRequest>>
	audio?: AdapterFactory<AsyncMediaAdapter<SpeechRequest>>
	music?: AdapterFactory<AsyncMediaAdapter<MusicRequest>>
	threed?: AdapterFactory<AsyncMediaAdapter<ThreeDRequest>>
	lipsync?: AdapterFactory<AsyncMediaAdapter<LipsyncRequest>>
	/** Its texts can be about pictures and films. */
	readsMedia?: true
	/** Where it tells no models: a harmless question that only a good key gets answered. Nothing at relays that have none. */
	askWithKey?(context: ProviderContext): Promise<Response | undefined>
}

export interface ImageAdapter {
	generate(request: ImageRequest, options?: AdapterCallOptions): Promise<MediaResult>
	/** The vendor makes one image a call, however many are wanted. */
	makesSingles?: true
	/** As that of an `AsyncMediaAdapter`. */
	waitsItsTurn?: true
}

export interface TextAdapter {
	generate(request: TextRequest): Promise<TextResult>
}

/** Work that the vendor does in its own time: submitted once, polled until it has succeeded, then fetched once. */
export interface AsyncMediaAdapter<Request> {
	submit(request: Request, options?: AdapterCallOptions): Promise<SubmitResult>
	/** Reports the vendor's trouble as a result; `submit` and `fetchResult` throw it. */
	poll(vendorTaskId: string, options?: AdapterCallOptions): Promise<PollResult>
	/** A `PassingError` says that it may be tried again. */
	fetchResult(vendorTaskId: string, options?: AdapterCallOptions): Promise<MediaResult>
	/** It takes one order at a time, and calls `begin` when it comes to this one: until then nothing is ordered. */
	waitsItsTurn?: true
}

export interface AdapterCallOptions {
	/** Fires when the job is cancelled. */
	signal?: AbortSignal
	/** Notes that the order goes out now; fails when nobody wants it any more. May be called again. */
	begin?(): Promise<void>
	/** Tells people what holds it up until they do something; without a reason, that it goes on. */
	hold?(why?: Why): Promise<void>
}

export interface SubmitResult {
	/** Carries whatever the later steps need; opaque to callers. */
	vendorTaskId: string
	/** Fulfilled once the work has ended, where that is known without asking. */
	ended?: Promise<void>
}

export type PollStatus = 'running' | 'succeeded' | 'failed' | 'transient_error'

export interface PollResult {
	status: PollStatus
	message?: string
	/** 0 to 100 */
	progress?: number
	/** What ended a task that ran in this process. */
	error?: unknown
	/** Where the vendor says nothing of the task itself: it doesn't look (a wrong key), or has no such task any more. */
	task?: 'unseen' | 'lost'
}

export interface MediaBytes {
	bytes: Uint8Array
	mimeType: string
}

export interface MediaResult extends MediaBytes {
	/** The further outputs of a call that made several, in order. */
	more?: MediaBytes[]
	/** What the vendor bills for the call, where it says so. */
	costUsd?: number
	/** Outputs that the vendor had no room for now; the others are here. */
	refused?: { count: number; refusal: VendorRefusal }
	/** Why others of the outputs will never come. */
	failure?: unknown
	/** So many of those were made all the same, and are billed: they could not be fetched. */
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
	/** "16:9", or a size "1024x768". A built-in vendor gets one that its model has, or none. */
	ratio?: string
	/** The ratio, where somebody has chosen it: one that nobody has would only crop pictures that are to be edited. */
	chosenRatio?: string
	/** "1K", "2K" …, as the model's record names them. */
	resolution?: string
	negativePrompt?: string
}

export interface VideoRequest {
	prompt: string
	/** Text only, from an image, first and last frame, several references. */
	mode?: 't2v' | 'i2v' | 'flf' | 'mref'
	durationSec?: number
	/** "720P", "1080p" …, or "1280x720" */
	size?: string
	/** "720P", "2K" …, as the model's record names them. */
	resolution?: string
	/** A built-in vendor gets one that its model has, or none. */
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
	/** 1 is the voice's own. */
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
	/** What the user wrote, where skills have added to the prompt. */
	typedPrompt?: string
}

export interface LipsyncRequest {
	refMedia: string
	audio: string
}

export interface TextRequest {
	/** The user's turn; ignored when there are `messages`. */
	prompt: string
	system?: string
	messages?: TextMessage[]
	tools?: ToolDeclaration[]
	toolChoice?: ToolChoice
	temperature?: number
	maxOutputTokens?: number
	/** `off` asks the vendor to skip its thinking phase. */
	reasoning?: 'off' | 'on'
	/** Images or a video to read, together with `prompt`. */
	media?: MediaBytes[]
}

export interface TextMessage {
	role: 'system' | 'user' | 'assistant' | 'tool'
	content: string
	toolCalls?: ToolCall[]
	/** On a tool's answer: which call it answers. */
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
	/** Some vendors refuse a conversation in which a call comes back without what they thought when they made it. */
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
