/** Why a model can't make the requested film. */
export const filmReasons = {
	needsFirstFrame: '{api} i2v requires a first frame image',
	needsFirstFrameImage: '{api} i2v requires a first frame image (firstFrameImage)',
	needsFrames: '{api} flf requires both first and last frame images',
	needsFrameImages: '{api} flf (fl2v) requires both firstFrameImage and lastFrameImage',
	needsReferences: '{api} multi-reference video generation requires at least 1 reference image or 1 reference video',
	oneReference:
		'{api} accepts only 1 reference image per request. {count} currently connected. Disconnect the extra image connections, or switch to Doubao Seedance 2.0 which supports multi-subject references (use the model picker at the bottom of the node).',

	needsBothFrames: '{api} flf (first-last-frame) requires both first and last frame images',
	needsKeyframes: '{api} keyframe animation (flf) requires both first and last frame images',
	noLastFrame:
		'{model} cannot end on a given picture. Take the last frame away, or switch to a model that takes a first and a last frame.',
	onlyFromWords: '{model} makes films from text only. Disconnect the image edge, or switch to an i2v model.',
	needsPicture: '{api} {model} (i2v) requires a first-frame image. Connect an image edge, or switch to a t2v model.',
	needsReference: '{model} (r2v) requires at least 1 reference image. Connect an image edge.',
	otherModel:
		'{model} accepts at most {limit} reference image(s), {count} currently connected. Disconnect the extra image edges, or switch to a multi-reference model (happyhorse-r2v / wan-r2v).',
	fewerReferences: '{model} accepts at most {limit} reference images, {count} currently connected.',
	fewerSubjects: '{api} reference2video accepts at most {limit} subject images, {count} currently connected.',
	oneOrTwoPictures:
		'{api} accepts at most 1 reference image (i2v) or 2 (flf). {count} currently connected — switch to a multi-reference model.',
	tooManyImages:
		'{model} accepts at most {limit} reference images, {count} currently connected. Disconnect the extra image edges.',
	noReferenceVideos:
		'{model} does not support reference videos. Disconnect the video edge, or switch to agnes-video-2.5.',
	onlyPictures:
		'{model} goes by pictures only. Disconnect the video and audio edges, or switch to a model that takes them.',
	tooManyAudios:
		'{api} accepts at most {limit} reference audio(s), {count} currently connected. Disconnect the extra audio edges.',
	tooManyVideos:
		'{api} accepts at most {limit} reference video, {count} currently connected. Disconnect the extra video edges.',
	otherResolution: '{model} does not make films in {resolution} here. Choose {other}',
	tooManyMedia: '{api} accepts at most {limit} reference media items in total, {count} currently connected.',
} as const
