import type { AcpPeer } from './acpPeer'
import { readModelOffer } from './modelOffer'

/** Which of its models an agent answers with. */
export class ModelChoice {
	readonly #offer
	current?: string

	constructor(
		readonly peer: AcpPeer,
		readonly sessionId: string,
		/** The agent's answer to the request that opened the conversation. */
		opening: unknown,
	) {
		this.#offer = readModelOffer(opening)
		this.current = this.#offer.current
	}

	get models(): string[] {
		return this.#offer.models
	}

	/** "default" is what the agent began with, unless it has a model of that name. */
	async switchTo(wanted: string, timeoutMs?: number): Promise<void> {
		const { models, current, configId } = this.#offer
		const model = wanted === 'default' && !models.includes(wanted) ? current : wanted
		if (!model || model === this.current) return
		const { peer, sessionId } = this
		const answer = configId
			? await peer.request('session/set_config_option', { sessionId, configId, value: model }, timeoutMs)
			: await peer.request('session/set_model', { sessionId, modelId: model }, timeoutMs)
		this.current = readModelOffer(answer).current ?? model
	}
}
