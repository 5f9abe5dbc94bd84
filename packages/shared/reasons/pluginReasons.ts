/** Why something fails that has to do with plugins or their themes. */
export const pluginReasons = {
	pluginNeedsApp: 'Plugin "{name}" requires app version ≥ {wanted}, current version {current}, cannot enable',
	pluginNeedsNewerApp: 'Plugin requires Vellora ≥ {wanted}, running version is {current}',
	pluginChanged:
		'Plugin "{name}" integrity check failed: file content does not match the integrity hash declared in manifest',
	downloadedPluginChanged:
		'Plugin "{name}" integrity check failed: file contents do not match the integrity hash declared in manifest',
	pluginNeedsPlugin:
		'Plugin "{name}" depends on "{other}" (requires ≥ {wanted}), Required dependency plugin "{other}" is not enabled. Please install and enable the dependency first',
	pluginNeedsNewerPlugin:
		'Plugin "{name}" depends on "{other}" (requires ≥ {wanted}), Currently enabled version {installed} is lower than required {wanted}. Please install and enable the dependency first',
	downloadedPluginNeedsPlugin:
		'Plugin "{name}" depends on "{other}" (requires ≥ {wanted}), Enabled dependency plugin "{other}" not detected. Please install and enable a dependency that meets the version requirement',
	downloadedPluginNeedsNewerPlugin:
		'Plugin "{name}" depends on "{other}" (requires ≥ {wanted}), Currently enabled version {installed} is lower than the required {wanted}. Please install and enable a dependency that meets the version requirement',
	noPluginFolder:
		'Selected directory does not contain a valid manifest.json (needs id/name/version plus main or theme.files)',
	noPluginArchive:
		'Downloaded plugin archive is missing a valid manifest.json (requires id/name/version plus main or theme.files)',
	manifestNotAtRoot: 'manifest.json not found at {folder} — plugin archives must place manifest.json at the zip root',
	pluginIsInstalled:
		'Plugin "{id}" is already installed ({folder}). Uninstall first, or choose update from the marketplace.',
	pluginNotFound: 'plugin not found: {id}',
	pluginNotImported: 'failed to import plugin "{id}" from {file}',
	pluginFileMissing: '{file}, or a file that it imports, is missing',
	pluginWithoutClass: 'plugin "{id}" has no valid default export (a VelloraPlugin class)',
	pluginNotMade: 'plugin "{id}" constructor threw',
	pluginNotMigrated: 'plugin "{id}" pre-load (migration) threw',
	pluginNotLoaded: 'plugin "{id}" onload() threw',
	vendorAnswersWrongly: 'The plugin of the vendor "{vendor}" has a fault: {call} has to answer {shape}',
	pluginDownloadRefused: 'Plugin download failed: HTTP {status}',
	downloadTooLarge: 'The download is larger than {size} MB',
	noArchive:
		'Plugin download did not return a recognized archive. input={url}, res.url={found}, status={status}, content-type={type}, bodyLen={length}, bodyHead={head}. Expected magic bytes: PK (zip) or \\x1f\\x8b (gzip).',
	archiveReplaced:
		'Plugin archive SHA-256 does not match the review hash. It may have been replaced. Installation refused.',
	archiveTooLarge: 'The plugin archive unpacks to more than {size} MB or {files} files. Refusing to install.',
	archiveDamaged: 'The plugin archive can not be unpacked: {why}',
	archiveLeadsOut:
		'Plugin archive contains a symlink that points outside the plugin directory: "{link}" → "{target}". Refusing to install.',
	otherPlugin: 'The archive holds the plugin "{id}", not "{shown}". Refusing to install.',
	wantsMoreTrust: 'The archive of "{id}" asks for full trust, although its author says "safe". Refusing to install.',
	wantsToRun:
		'The archive of "{id}" runs code, although its author says that it only brings colours. Refusing to install.',
	wantsMorePermissions: 'The archive of "{id}" asks for more than its author says: {hidden}. Refusing to install.',
	themeRefused: 'theme validation failed',
	themeFileUnreadable: 'theme file "{file}" missing or unreadable',
	themeFileNotJson: 'theme file "{file}" is not valid JSON',
	themeFileInvalid: 'theme "{id}" ({file}) invalid',
	themeExportRejected: 'theme export rejected',
	installCancelled: 'User cancelled installation',
	agentCutOff:
		'The plan of the agent was cut off where the model may write no more. Ask it for less at once, or raise the output limit of the model in Settings → AI Providers.',
} as const
