/**
 * The keys of `data` that the built-in node types use. Add new settings here. All values are `unknown`, because
 * plugins, agents and old boards may write anything, also under other keys, and data that fits no schema is kept.
 */
export type NodeData = {
	// Settings of the next generation.
	prompt?: unknown
	/**
	 * Set in new nodes from templates until their prompt is first read. The numbers in its mentions, such as "@Image2",
	 * also count wired nodes that have no file yet.
	 */
	promptCountsEmpty?: unknown
	/** A `ModelKey`. Older nodes and plugins name the model by `providerId` and `model`. */
	genModelKey?: unknown
	providerId?: unknown
	/** After a generation, the model that made the result. */
	model?: unknown
	skills?: unknown
	skillOptions?: unknown
	jobType?: unknown
	type?: unknown
	seed?: unknown
	aspectRatio?: unknown
	/** The aspect ratio, if one was chosen. `aspectRatio` doesn't tell that, because it also holds the default. */
	chosenRatio?: unknown
	/** Nodes of the type `video_composite` use this in place of `aspectRatio`. */
	ratio?: unknown
	resolution?: unknown
	imageCount?: unknown
	count?: unknown
	durationSec?: unknown
	/** The length of a film in seconds. Older nodes have this in place of `durationSec`. */
	duration?: unknown
	/** Whether a film has sound. */
	audio?: unknown
	/** The chosen settings as one short text. */
	presetLabel?: unknown

	// References that aren't wired into the node.
	refFileIds?: unknown
	/** Whether a film uses its pictures only as references, and none as its first frame. */
	allRefs?: unknown
	/** Short for "first and last frame". Whether a film is to begin with one picture and end with another. */
	flf?: unknown
	lastAssetUrl?: unknown
	lastImageAssetUrl?: unknown
	upstreamAssetUrl?: unknown

	// The state of the generation, and its results.
	status?: unknown
	jobId?: unknown
	/** The job that was running when the user put a file into the node. Its result doesn't replace that file. */
	filledDuring?: unknown
	/** The last job that failed. A retry may still get its result, unless the node's settings have changed since. */
	failedJobId?: unknown
	/** A hash of what the last job was asked for. It shows whether the settings have changed since. */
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
	/** All results, the main one first. `fileIds` has the same order. */
	assetUrls?: unknown
	fileId?: unknown
	fileIds?: unknown
	/** Several results are shown as a grid. */
	expanded?: unknown
	/** The user has resized the node. */
	userSized?: unknown

	// Files that the user has put into the node.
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
	/** The kind of each file in `fileIds`, such as "image". */
	kinds?: unknown
	cloudKeys?: unknown
	/** Where its file came from: "cloud" for one of the user's buckets. */
	source?: unknown
	/** The key of a file in one of the user's buckets. Its URL expires at `urlExpiresAt`, or never if that is null. */
	storageKey?: unknown
	storageMime?: unknown
	storageConfigId?: unknown
	urlExpiresAt?: unknown

	// Texts and containers.
	text?: unknown
	/**
	 * What a text node shows. For the type `video_composite`, "grid" shows the wired pictures and films side by side in
	 * one picture, and "concat" joins the wired films.
	 */
	mode?: unknown
	fontSize?: unknown
	bgColor?: unknown

	// Speech and music.
	voice?: unknown
	speed?: unknown
	pitch?: unknown
	audioDuration?: unknown
	/** What the node's sound was made from, `{ text, voice, speed }`. The settings may have changed since. */
	spoken?: unknown

	// 3-D models.
	format?: unknown
	transform?: unknown
	clipIndex?: unknown
	clipNames?: unknown

	// Composites. `number` tells whether the pictures are numbered. `skipped` lists the inputs that could not be read,
	// each with its `url` and a `reason`. `made` lists the URLs of all results, the newest first.
	number?: unknown
	skipped?: unknown
	made?: unknown
	/** The aspect ratio of the wired films when the user chose `ratio`. A storyboard with another one ends the choice. */
	ratioBeside?: unknown

	// Styles.
	presetId?: unknown
	styleName?: unknown
	styleDescription?: unknown
	positivePrompt?: unknown
	negativePrompt?: unknown
	/** A copy of `positivePrompt` under its older name. */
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
