/** Where each vendor's API is found, for a provider that names no host of its own. */
export const DEFAULT_API_HOSTS = {
	gemini: 'https://generativelanguage.googleapis.com',
	minimax: 'https://api.minimaxi.com',
	openai: 'https://api.openai.com',
	anthropic: 'https://api.anthropic.com',
	ollama: 'http://127.0.0.1:11434',
	fal: 'https://fal.run',
	falQueue: 'https://queue.fal.run',
} as const
