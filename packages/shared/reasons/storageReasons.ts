/** Why files don't reach a bucket of the user's, or don't come back from it. */
export const storageReasons = {
	noStorage: 'Cloud storage not configured yet. Please add one in settings first.',
	storageGone: 'Cloud storage config "{id}" not found.',
	noStorageSecret: 'Cloud storage "{name}" has no secret key configured.',
	storageSecretLocked:
		'The secret key of "{name}" lies in the system\'s keychain, which can\'t be opened. Unlock the keychain and try again, or type the secret key once more',
	bucketGone: 'The storage service knows no such bucket. Please correct its name or region in Settings → Cloud Storage',
	noBucket: 'Cloud storage "{name}" has no bucket configured.',
	storageInvalid: 'Cloud storage "{name}" has invalid config',
	noRegion: 'no region is given',
	storageKeyRefused:
		'The storage service does not accept the access key, or its secret. Correct them in Settings → Cloud storage',
	storageNotAllowed:
		'The access key has no right to do that in the bucket. Give it that right at the storage service, or enter another key in Settings → Cloud storage',
	publicEndpointRefused:
		'Alibaba Cloud OSS refuses this bucket at its public address. Bind a domain of your own to the bucket, then enter it as Endpoint, and the region, in Settings → Cloud storage',
	clockWrong: "This computer's clock is wrong, so the storage service refuses its requests. Set date and time right",
	storageSilent: 'The storage service did not answer within {seconds} seconds',
	uploadStalled: 'The upload stands still',
	uploadFileChanged: 'The file was changed while it was uploaded. Upload it again once it is complete',
	nameTaken:
		'The name is now taken. Nothing was replaced. Rename your file, or upload it again to replace the other one',
	badObjectKey: 'Invalid object key',
	badFolderName: 'Invalid folder name: must not be empty, exceed 100 characters, or contain slashes',
	uploadPathRelative: 'Upload path must be absolute',
	uploadIsLink: 'Symlinks are not allowed for upload',
	uploadNoFile: 'Not a regular file',
	uploadTooLarge: 'File exceeds 5 GB limit',
	objectNotLoaded: 'The cloud storage doesn\'t hand out "{name}" (HTTP {status})',
} as const
