/**
 * The keys that our own types of node use. Whoever adds a setting names it here. No value has a type: data that fits no
 * schema is kept, and plugins, agents and old boards write what they like, also under other keys.
 */
export type NodeData = {
	// What a node asks for.
	prompt?: unknown
	/** A `ModelKey`. Older nodes and plugins name the model by `providerId` and `model`. */
	genModelKey?: unknown
	providerId?: unknown
	/** Also which model made the last result. */
	model?: unknown
	skills?: unknown
	skillOptions?: unknown
	jobType?: unknown
	type?: unknown
	seed?: unknown
	aspectRatio?: unknown
	/** The same, once somebody has chosen it. */
	chosenRatio?: unknown
	/** Of composites, in place of `aspectRatio`. */
	ratio?: unknown
	resolution?: unknown
	imageCount?: unknown
	count?: unknown
	durationSec?: unknown
	/** In seconds, of older films. */
	duration?: unknown
	/** Whether a film has sound. */
	audio?: unknown
	/** What is chosen, in words. */
	presetLabel?: unknown

	// What it refers to besides what is wired into it.
	refFileIds?: unknown
	/** All pictures that lead to a film are references, none its first frame. */
	allRefs?: unknown
	/** A film from its first to its last frame. */
	flf?: unknown
	lastAssetUrl?: unknown
	lastImageAssetUrl?: unknown
	upstreamAssetUrl?: unknown

	// How its generation stands, and what came out.
	status?: unknown
	jobId?: unknown
	/** The job that was running when the user put a file into the node. Its result doesn't replace that file. */
	filledDuring?: unknown
	/** What its vendor has made of it can still be had, unless the node asks for something else by now. */
	failedJobId?: unknown
	/** Tells what the last job was asked for. */
	requestMark?: unknown
	error?: unknown
	imageUrl?: unknown
	imageAssetUrl?: unknown
	imagePath?: unknown
	videoUrl?: unknown
	audioUrl?: unknown
	modelUrl?: unknown
	posterUrl?: unknown
	assetUrl?: unknown
	/** All results, the one that is shown first; `fileIds` in the same order. */
	assetUrls?: unknown
	fileId?: unknown
	fileIds?: unknown
	/** Several results are shown as a grid. */
	expanded?: unknown
	/** People gave the node its size. */
	userSized?: unknown

	// Files that people put into it.
	fileName?: unknown
	fileSize?: unknown
	fileType?: unknown
	uploadedAt?: unknown
	imageFileId?: unknown
	imageName?: unknown
	imageSize?: unknown
	videoFileId?: unknown
	videoName?: unknown
	videoSize?: unknown
	audioFileId?: unknown
	audioName?: unknown
	audioSize?: unknown
	modelName?: unknown
	modelSize?: unknown
	/** Of each of the `fileIds`. */
	kinds?: unknown
	cloudKeys?: unknown
	/** Where its file came from: "cloud" for one of the user's buckets. */
	source?: unknown
	/** Of a file in one of the user's buckets. Its address ends at `urlExpiresAt`, or never when that is null. */
	storageKey?: unknown
	storageMime?: unknown
	storageConfigId?: unknown
	urlExpiresAt?: unknown

	// Texts and containers.
	text?: unknown
	/** Of a text: what its node shows. Of a composite: how it puts films together. */
	mode?: unknown
	fontSize?: unknown
	bgColor?: unknown

	// Speech and music.
	voice?: unknown
	speed?: unknown
	pitch?: unknown
	audioDuration?: unknown
	/** What the node's sound says and how, `{ text, voice, speed }`: people may have chosen otherwise since. */
	spoken?: unknown

	// 3-D models.
	format?: unknown
	transform?: unknown
	clipIndex?: unknown
	clipNames?: unknown

	// Composites: whether the pictures are numbered, which inputs could not be read, each `{ url, reason }`, and the
	// addresses of all that the node has made, the newest first.
	number?: unknown
	skipped?: unknown
	made?: unknown
	/** The shape of the storyboard's films when people chose the `ratio`: another one outdates that. */
	ratioBeside?: unknown

	// Styles.
	presetId?: unknown
	styleName?: unknown
	styleDescription?: unknown
	positivePrompt?: unknown
	negativePrompt?: unknown
	/** The positive prompt, for older readers. */
	stylePrompt?: unknown
	coverAssetUrl?: unknown
	refAssetUrls?: unknown
	useCoverAsRef?: unknown

	// Scripts.
	rawText?: unknown
	scriptId?: unknown
	stage?: unknown
	activeScene?: unknown
	scopeKey?: unknown
	scopeTitle?: unknown
	extractedRefImages?: unknown

	// Publishing.
	title?: unknown
	content?: unknown
	tags?: unknown
	targetTags?: unknown
	platforms?: unknown
	publishAccounts?: unknown
	scheduledAt?: unknown
	extraImages?: unknown
	extraVideos?: unknown
	attachedFiles?: unknown
	payload?: unknown
	lastRun?: unknown
	accountsOpen?: unknown
	autoCover?: unknown
}
